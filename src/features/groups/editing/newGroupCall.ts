import { createGroup, getGroupDetail, getMyGroups } from '@/api/groups'
import type { GroupDetail } from '@/api/groups'
import { readGroup } from '@/domain/groups/group'
import { createIdempotentCall } from '@/session/createIdempotentCall'

export const newGroupCall = createIdempotentCall('group', {
  send: async (profile: Parameters<typeof createGroup>[0]) => (await createGroup(profile)).data,
  existingIds: async () => (await getMyGroups()).data.map(({ group_id }) => group_id),
  async find({ group_name }, isNew): Promise<GroupDetail | undefined> {
    const candidates = (await getMyGroups()).data.filter(
      group => isNew(group.group_id) && group.group_name === group_name,
    )
    // The user may also have joined a new group with the same name. Only the details tell whose group it is.
    const records = await Promise.all(candidates.map(async ({ group_id }) => (await getGroupDetail(group_id)).data))
    return records.find(record => readGroup(record).role === 'owner')
  },
  resultPage: '消息列表',
  askBeforeRepeating: ({ group_name }) => `创建群聊“${group_name}”`,
})
