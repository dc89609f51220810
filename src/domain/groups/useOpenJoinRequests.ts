import { shallowRef, watch } from 'vue'
import { getGroupApplyList } from '@/api/groups'
import type { GroupJoinApplication } from '@/api/groups'
import type { Id } from '@/api/parameters'
import { useBackgroundLoad } from '@/screen/useBackgroundLoad'
import { onGroupChange } from './onGroupChange'

/**
 * Returns a function that tells whether a system message such as 徐朗申请加入群聊 is about a request that nobody has
 * decided yet. False until the requests are loaded. `groupId` returns 0 while nobody needs to know.
 */
export function useOpenJoinRequests(groupId: () => Id) {
  const requests = shallowRef<GroupJoinApplication[]>([])
  const load = useBackgroundLoad(async () => {
    const id = groupId()
    const { list } = id ? (await getGroupApplyList(id, 1, 100)).data : { list: [] } // the newest 100
    if (id === groupId()) requests.value = list
  })
  watch(groupId, load, { immediate: true })
  onGroupChange(groupId, load)

  return (text: string) => {
    // The message names the applicant only in its text.
    const named = requests.value.filter(({ user }) => user?.nickname && text.includes(user.nickname))
    return (named.length ? named : requests.value).some(({ status }) => status === 0)
  }
}
