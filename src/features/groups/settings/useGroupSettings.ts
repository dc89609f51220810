import { computed, shallowRef, watch } from 'vue'
import { getGroupApplyList, getGroupDetail, getGroupMemberList, getGroupNotice } from '@/api/groups'
import type { GroupQuery } from '@/api/groups'
import { readGroup } from '@/domain/groups/group'
import type { Group } from '@/domain/groups/group'
import { readMembers } from '@/domain/groups/members'
import { readGroupNotice } from '@/domain/groups/notice/notice'
import { onGroupChange } from '@/domain/groups/onGroupChange'
import { mayInGroup, rankOf } from '@/domain/groups/rights'
import { getChatListGroupId } from '@/domain/messages/chat'
import { isMembershipError, isRemovalOf } from '@/domain/messages/removal'
import { useAppEvent } from '@/platform/events'
import { onPageShow, whilePageShows } from '@/platform/pages'
import { useCurrent } from '@/screen/useCurrent'
import { useLoad } from '@/screen/useLoad'
import { usePart } from '@/screen/usePart'
import { getErrorMessage, isRefusal } from '@/session/errors'
import { useAppStore } from '@/session/store'
import type {} from '@/domain/groups/events'

/** How often somebody who may let people in looks whether anybody waits, in ms. */
const LOOK_EVERY = 3000

/** A group with its members, its notice and who waits at its door, as all of that is now. */
export function useGroupSettings(query: GroupQuery | undefined) {
  const store = useAppStore()
  const current = useCurrent()
  const group = shallowRef<Group>()
  const isOurs = (payload: object) => Boolean(group.value?.id) && String(getChatListGroupId(payload)) === String(group.value!.id)

  const loaded = useLoad(async () => {
    if (!query) throw new Error('群信息不完整')
    return { data: readGroup((await getGroupDetail(query)).data, group.value) }
  })
  const members = usePart(async () => readMembers((await getGroupMemberList(group.value!.id)).data))
  const notice = usePart(async () => readGroupNotice((await getGroupNotice(group.value!.id)).data))
  const loadRest = () => { if (group.value?.id) void Promise.all([members.load(), notice.load()]) }

  watch(() => loaded.data, (data) => {
    const isFirst = !group.value
    group.value = data
    if (isFirst) loadRest()
  })

  /** The person has left or was put out, or there is no such group any more. */
  const isOver = shallowRef(false)

  /** What is there stays when this fails: the person hasn't asked for it. */
  async function refresh() {
    if (!group.value) return
    const isWanted = current.begin()
    try {
      const { data } = await getGroupDetail({ group_id: group.value.id })
      if (!isWanted()) return
      group.value = readGroup(data, group.value)
      isOver.value = group.value.isMember === false
    } catch (error) {
      console.warn('[groups] the group could not be refreshed', error)
      if (isWanted() && isRefusal(error)) isOver.value = isMembershipError(getErrorMessage(error, ''))
    }
  }

  function refreshAll() {
    void refresh()
    loadRest()
  }
  onPageShow(refreshAll)

  /** The record tells the role; where it doesn't, the list of members may. */
  const role = computed(() => {
    const listed = members.data?.find(({ uid }) => String(uid) === String(store.uid))?.role ?? ''
    const told = group.value?.role ?? ''
    return rankOf(listed) < rankOf(told) ? listed : told
  })
  const mayReview = computed(() => mayInGroup(role.value, 'reviewRequests'))

  const isSomebodyWaiting = shallowRef(false)
  async function lookForRequests() {
    if (!mayReview.value || !group.value?.id) return void (isSomebodyWaiting.value = false)
    try {
      const { data } = await getGroupApplyList(group.value.id, 1, 100)
      isSomebodyWaiting.value = data.list.some(({ status }) => status === 0 || status == null)
    } catch (error) {
      console.info('[groups] nobody knows whether somebody waits', error)
      if (isRefusal(error)) refreshAll() // the person is no admin any more
    }
  }
  watch(mayReview, lookForRequests)
  whilePageShows(() => {
    void lookForRequests()
    const timer = setInterval(lookForRequests, LOOK_EVERY)
    return () => clearInterval(timer)
  })

  /** An answer that is on its way is older than this. */
  function change(changes: Partial<Group>) {
    current.cancel()
    if (group.value) group.value = { ...group.value, ...changes }
  }

  useAppEvent('groupRemarkUpdated', (update) => { if (isOurs(update)) change({ remark: update.groupRemark }) })
  useAppEvent('groupNicknameUpdated', (update) => { if (isOurs(update)) change({ nickname: update.nickname }) })
  for (const event of ['group_member_select_result', 'group_invite_fans_result'] as const) {
    useAppEvent(event, (result) => { if (isOurs(result)) refreshAll() })
  }
  useAppEvent('groupApplyUpdated', refreshAll)
  useAppEvent('group_member_removed', (payload) => {
    if (!isOurs(payload)) return
    if (isRemovalOf(payload, store.uid)) isOver.value = true
    else refreshAll()
  })
  useAppEvent('group_notice', (payload) => { if (isOurs(payload)) void notice.load() })
  onGroupChange(() => group.value?.id, refreshAll)

  return { loaded, group, members, notice, role, isSomebodyWaiting, isOver, refresh, change }
}
