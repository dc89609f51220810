import { applyForStore, correctApplication, getApplicationRecordList } from '@/api/stores'
import type { ApplicationForm } from '@/api/stores'
import { createOperation } from '@/session/operation'

const fetchLatest = async () => (await getApplicationRecordList({ page: 1, limit: 10 })).data.list

export const applying = createOperation('store_application', {
  secret: ['card_id', 'code'],
  /** With `id`, replaces a rejected application. */
  send: async ({ id, ...application }: ApplicationForm & { id?: string }) =>
    Boolean(await (id ? correctApplication(id, application) : applyForStore(application))),
  existingIds: async () => (await fetchLatest()).map(({ mer_intention_id }) => mer_intention_id),
  find: async ({ id, mer_name }, isNew) => (await fetchLatest())
    .some(one => (id ? String(one.mer_intention_id) === id && one.status !== 2 : isNew(one.mer_intention_id)) && one.mer_name.trim() === mer_name?.trim()) || undefined,
  about: ({ id = '' }) => id,
  /** A new SMS code doesn't make it another application. */
  means: ({ code: _, ...application }) => application,
  where: '申请记录',
  wish: ({ mer_name }) => `提交“${mer_name}”的入驻申请`,
})
