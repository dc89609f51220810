import { auditGroupApply, getGroupApplyList } from '@/api/groups'
import { createOperation } from '@/session/operation'

interface Verdict {
  groupId: number
  apply_id: number
  /** 1: may come in, 2: may not. */
  status: 1 | 2
}

/** Answers what the verdict was. */
export const reviewing = createOperation('group_request', {
  send: async ({ apply_id, status }: Verdict) => { await auditGroupApply(apply_id, status); return status },
  async find({ groupId, apply_id, status }) {
    const { data: { list } } = await getGroupApplyList(groupId, 1, 100)
    return list.some(request => request.apply_id === apply_id && request.status === status) ? status : undefined
  },
  about: ({ apply_id }) => apply_id,
})
