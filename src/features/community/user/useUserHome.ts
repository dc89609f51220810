import { computed, reactive, ref } from 'vue'
import { checkFollowUser, getUserProfile } from '@/api/profile'
import type { OwnedGroup } from '@/api/profile'
import { openChat } from '@/domain/messages/openChat'
import { getChatSourceQuery, resolvePrivateChatSource } from '@/domain/messages/privateChatSource'
import { toggleUserFollow } from '@/domain/people/follow'
import { toast } from '@/platform/feedback'
import { onPageShow, openPage, usePage } from '@/platform/pages'
import { requireLogin } from '@/screen/requireLogin'
import { useLoad } from '@/screen/useLoad'
import { getErrorMessage, isLoginFailure } from '@/session/errors'
import { useAppStore } from '@/session/store'
import { getInitialTab, getUserName } from './user'

/** State of a user's homepage. */
export function useUserHome() {
  const { query } = usePage<'/pages/trade/userCenter/index'>()
  const uid = query.uid ?? ''
  const store = useAppStore()
  const isOwn = computed(() => store.isLogin && String(store.uid) === uid)

  const profile = useLoad(() => getUserProfile(uid), {
    sync: { person: (record, { id, change }) => (id === uid ? { ...record, ...change } : record) },
    onReturn: 'always',
  })

  const initialTab = getInitialTab(query) // `buy`: wishes, `goods`: second-hand goods, `sps`: posts
  const tab = ref(initialTab)
  // If the page was opened for the posts, it shows them again on every return.
  onPageShow(() => {
    if (initialTab === 'sps') tab.value = 'sps'
  })

  async function fetchRelation() {
    try {
      return await checkFollowUser(uid)
    } catch (error) {
      if (!isLoginFailure(error)) toast(getErrorMessage(error)) // visitors can see the page without a login
      throw error
    }
  }
  const useRelation = () =>
    useLoad(fetchRelation, {
      sync: {
        person: (current, { id, change }) =>
          id === uid && change?.followed !== undefined ? { is_follow: change.followed } : current,
      },
    })
  /** Whether the viewer follows this user. Missing on the viewer's own page. */
  const relation = isOwn.value ? undefined : useRelation()
  const isFollowed = computed(() => relation?.data?.is_follow ?? false)

  const toggleFollow = () =>
    requireLogin(async () => {
      await toggleUserFollow({ uid, followed: isFollowed.value, followerCount: profile.data?.follower_count })
      void profile.reload({ silent: true })
      if (!relation?.data) void relation?.reload() // without data, `sync` had nothing to change
    })

  /** Opens the group's chat, or the application to join it. */
  function openGroup({ group_id, group_number, group_name, member_count, is_joined }: OwnedGroup) {
    if (is_joined) {
      const chat = { groupNumber: group_number, groupName: group_name, memberCount: member_count }
      return openChat({ kind: 'group', group_id }, chat)
    }
    return openPage('/pages/chat/group_chat/apply_join_group', {
      groupId: group_id,
      groupNumber: group_number,
      join_method: 'invite', // from within the app, not by a link or QR code
    })
  }

  /** A chat without another source counts as opened from this homepage. */
  function openPrivateChat() {
    const source = resolvePrivateChatSource(query, true)
    return openChat({ kind: 'private', uuid: uid }, getChatSourceQuery(source))
  }

  /** Only the user's own lists are readable. */
  function openFollows(list: 'followers' | 'followed') {
    if (isOwn.value) void openPage('/pages/trade/followedList/index', { action: list === 'followers' ? 1 : 0 })
  }

  return reactive({
    uid,
    isOwn,
    profile,
    name: computed(() => profile.data && getUserName(profile.data, isOwn.value)),
    tab,
    isFollowed,
    toggleFollow,
    openPrivateChat: () => requireLogin(openPrivateChat),
    openGroup,
    openFollows: (list: 'followers' | 'followed') => requireLogin(() => openFollows(list)),
  })
}

export type UserHome = ReturnType<typeof useUserHome>
