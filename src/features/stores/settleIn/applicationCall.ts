import { applyForStore, correctApplication, getApplicationRecordList } from '@/api/stores'
import type { ApplicationForm } from '@/api/stores'
import { createIdempotentCall } from '@/session/createIdempotentCall'

const fetchLatest = async () => (await getApplicationRecordList({ page: 1, limit: 10 })).data.list

export const applicationCall = createIdempotentCall('store_application', {
  secret: ['card_id', 'code'],
  /** With `id`, replaces a rejected application. */
  send: async ({ id, ...application }: ApplicationForm & { id?: string }) =>
    Boolean(await (id ? correctApplication(id, application) : applyForStore(application))),
  existingIds: async () => (await fetchLatest()).map(({ mer_intention_id }) => mer_intention_id),
  find: async ({ id, mer_name }, isNew) => (await fetchLatest())
    .some(one => (id ? String(one.mer_intention_id) === id && one.status !== 2 : isNew(one.mer_intention_id)) && one.mer_name.trim() === mer_name?.trim()) || undefined,
  scope: ({ id = '' }) => id,
  /** A new SMS code doesn't make it another application. */
  fingerprint: ({ code: _, ...application }) => application,
  resultPage: '申请记录',
  confirmRepeat: ({ mer_name }) => `提交“${mer_name}”的入驻申请`,
})
