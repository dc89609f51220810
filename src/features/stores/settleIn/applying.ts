import { applyForStore, correctApplication, getApplicationRecordList } from '@/api/stores'
import type { ApplicationForm } from '@/api/stores'
import { createOperation } from '@/session/operation'
import { readTime } from '@/ui/formatTime'

/** With an SMS code, which the phone doesn't keep. */
let form: ApplicationForm

const applying = createOperation('store_application', {
  send: async ({ id }: { id?: string, mer_name: string }) => Boolean(await (id ? correctApplication(id, form) : applyForStore(form))),
  async find({ id, mer_name }, since) {
    const { data: { list } } = await getApplicationRecordList({ page: 1, limit: 10 })
    return list.some(one => one.mer_name === mer_name && (id ? String(one.mer_intention_id) === id && one.status !== 2 : readTime(one.create_time)!.getTime() >= since)) || undefined
  },
  about: ({ id = '' }) => id,
  where: '申请记录',
  another: ({ mer_name }) => `“${mer_name}”的入驻申请已经提交，还要再提交一次吗？`,
})

export const isApplying = (id = '') => applying.isRunning(id)

/** With the id of one that was turned down, it takes its place. */
export function apply(application: ApplicationForm, id?: string) {
  form = application
  return applying.run({ id, mer_name: application.mer_name.trim() })
}
