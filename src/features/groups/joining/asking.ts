import { applyJoinGroup, getGroupDetail } from '@/api/groups'
import { readGroup } from '@/domain/groups/group'
import { createOperation } from '@/session/operation'

interface Answer {
  data?: { join_type: 1 | 2 }
  message?: string
}

/** Asks to be let into a group. Twice is as good as once. */
export const asking = createOperation('group_join', {
  send: async (request: Parameters<typeof applyJoinGroup>[0]): Promise<Answer> => applyJoinGroup(request),
  async find({ group_number }): Promise<Answer | undefined> {
    const { data } = await getGroupDetail({ group_number })
    const { isMember, isApplying, joinType } = readGroup(data)
    if (isMember) return { data: { join_type: 1 } }
    if (isApplying) return { data: { join_type: 2 } }
    if (joinType === 2 && data.is_applying === undefined) throw new Error('this server doesn\'t tell who waits')
  },
  about: ({ group_number }) => group_number,
})
