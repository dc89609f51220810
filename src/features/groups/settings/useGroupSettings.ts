import { computed, ref, watch } from 'vue'
import { getGroupDetail, getGroupMemberList, getGroupNotice } from '@/api/groups'
import type { GroupQuery } from '@/api/groups'
import { readAnnouncement } from '@/domain/groups/announcement/announcement'
import type {} from '@/domain/groups/events' // declares `groupRemarkUpdated` and `groupNicknameUpdated`
import { readGroup } from '@/domain/groups/group'
import type { Group } from '@/domain/groups/group'
import { fetchAllGroupMembers, readMembers } from '@/domain/groups/members'
import type { Member } from '@/domain/groups/members'
import { onGroupChange } from '@/domain/groups/onGroupChange'
import { mayInGroup, getRoleRank } from '@/domain/groups/permissions'
import { getChatListGroupId } from '@/domain/messages/chat'
import { isRemovalOf } from '@/domain/messages/removal'
import { useAppEvent } from '@/platform/events'
import { usePage } from '@/platform/pages'
import { loadUnlessReconnecting } from '@/realtime/loadUnlessReconnecting'
import { useLoad } from '@/screen/useLoad'
import type { Loaded } from '@/screen/useLoad'
import { isRefusal } from '@/session/errors'
import { isMembershipError } from '@/session/refusals'
import { useAppStore } from '@/session/store'
import { useHasJoinRequests } from './useHasJoinRequests'

/** A group with its members, its announcement and its open join requests, kept up to date. */
export function useGroupSettings(query: GroupQuery | undefined) {
  const store = useAppStore()
  const { visible } = usePage()
  /** The user is no longer a member, or the group no longer exists. */
  const isGone = ref(false)

  const groupLoader: Loaded<Group> = useLoad(
    async () => {
      const previousGroup = groupLoader.data
      if (!previousGroup && !query) throw new Error('群信息不完整')
      const { data } = await getGroupDetail(previousGroup ? { group_id: previousGroup.id } : query!)
      return { data: readGroup(data, previousGroup) }
    },
    {
      lazy: true,
      onFailure: error => {
        if (group.value && isRefusal(error)) isGone.value = isMembershipError(error)
      },
    },
  )
  const group = computed(() => groupLoader.data)
  /** In spite of its name, `getChatListGroupId` reads the `group_id` of any payload. */
  const isThisGroup = (payload: { group_id?: unknown }) =>
    Boolean(group.value?.id) && String(getChatListGroupId(payload)) === String(group.value!.id)

  /** Whether all members are loaded, which takes several requests for a large group, or only the first page. */
  const showsAllMembers = ref(false)
  async function fetchMembers() {
    const groupId = group.value!.id
    if (showsAllMembers.value) return fetchAllGroupMembers({ groupId })
    return readMembers((await getGroupMemberList(groupId)).data.list)
  }
  const members = useLoad(async () => ({ data: await fetchMembers() }), { lazy: true })
  watch(showsAllMembers, showsAll => {
    // False while either number is unknown.
    const isIncomplete = Number(members.data?.length) < Number(group.value?.memberCount)
    if (showsAll && isIncomplete) void members.reload()
  })

  /** `latest` is undefined if the group has no announcement, and `data` until that is known. */
  const announcement = useLoad(
    async () => ({ data: { latest: readAnnouncement((await getGroupNotice(group.value!.id)).data) } }),
    { lazy: true },
  )

  const loadMembersAndAnnouncement = () => {
    if (group.value?.id) void Promise.all([members.reload({ silent: true }), announcement.reload({ silent: true })])
  }

  watch(group, (newGroup, previousGroup) => {
    if (previousGroup) isGone.value = newGroup?.isMember === false
    else loadMembersAndAnnouncement()
  })

  function refreshAll() {
    void groupLoader.reload({ silent: true })
    loadMembersAndAnnouncement()
  }
  loadUnlessReconnecting(() => visible.value, refreshAll) // after a reconnect, `onGroupChange` below refreshes

  /** The user's role: the higher one of the group's record and the list of members, because either may lack it. */
  const role = computed(() => {
    const listedRole = members.data?.find(({ uid }) => String(uid) === String(store.uid))?.role ?? ''
    const recordRole = group.value?.role ?? ''
    return getRoleRank(listedRole) < getRoleRank(recordRole) ? listedRole : recordRole // the owner has the lowest rank
  })

  const hasRequests = useHasJoinRequests({
    getGroupId: () => group.value?.id,
    mayReview: () => mayInGroup(role.value, 'reviewRequests'),
    onRefusal: refreshAll,
  })

  const applyChanges = (changes: Partial<Group>) => {
    if (group.value) groupLoader.setData({ ...group.value, ...changes })
  }

  /** Shows at once that a member was removed. The new list may take a while. */
  function dropMember({ key }: Member) {
    // Otherwise an event has already updated the list and the number.
    const isListed = members.data?.some(member => member.key === key)
    if (isListed) {
      members.setData(members.data!.filter(member => member.key !== key))
      if (group.value?.memberCount) applyChanges({ memberCount: group.value.memberCount - 1 })
    }
    refreshAll()
  }

  useAppEvent('groupRemarkUpdated', update => {
    if (isThisGroup({ group_id: update.groupId })) applyChanges({ remark: update.groupRemark })
  })
  useAppEvent('groupNicknameUpdated', update => {
    if (isThisGroup({ group_id: update.groupId })) applyChanges({ nickname: update.nickname })
  })
  useAppEvent('group_member_removed', payload => {
    if (!isThisGroup(payload)) return
    if (isRemovalOf(payload, store.uid)) isGone.value = true
    else refreshAll()
  })
  useAppEvent('group_notice', payload => {
    if (isThisGroup(payload)) void announcement.reload({ silent: true })
  })
  onGroupChange(() => group.value?.id, refreshAll)

  return {
    groupLoader,
    group,
    members,
    showsAllMembers,
    announcement,
    role,
    hasRequests,
    isGone,
    applyChanges,
    dropMember,
  }
}
