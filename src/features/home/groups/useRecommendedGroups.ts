import { computed, watch } from 'vue'
import { getGroupDetail, getIndexGroupList } from '@/api/groups'
import { readGroup } from '@/domain/groups/group'
import type { Group } from '@/domain/groups/group'
import { buildGroupJoinPath } from '@/domain/groups/joinLink'
import { openChat } from '@/domain/messages/openChat'
import { toast } from '@/platform/feedback'
import { navigation, onPageShow, topPage, usePage } from '@/platform/pages'
import { useLoad } from '@/screen/useLoad'
import { chinaDay, useReload } from '@/screen/useReload'
import { useTask } from '@/screen/useTask'
import { screenSnapshot } from '@/session/screenSnapshot'
import { useAppStore } from '@/session/store'
import { readRecommendedGroups } from './recommendedGroup'
import type { RecommendedGroup } from './recommendedGroup'

async function fetchRecommendedGroups() {
  const { data } = await getIndexGroupList()
  return { data: readRecommendedGroups(data.groups) }
}

const fetchGroup = async (id: number) => readGroup((await getGroupDetail(id)).data)

/**
 * The recommended groups, reloaded whenever the home tab becomes visible. Starts with the stored ones of the last run.
 */
export function useRecommendedGroups() {
  const store = useAppStore()
  const page = usePage()
  const snapshot = screenSnapshot<readonly RecommendedGroup[]>('home_groups')
  const storedGroups = snapshot.get() ?? []
  const loadState = useLoad(fetchRecommendedGroups, { lazy: true })
  const groups = computed(() => loadState.data ?? storedGroups)
  watch(groups, newGroups => snapshot.set(newGroups))

  /** The groups' records with the user's membership, by id. Undefined if the request failed. */
  let membershipRequests = new Map<number, Promise<Group | undefined>>()

  /** Reloads the groups, and clears the memberships, because the user may have joined a group meanwhile. */
  function load() {
    membershipRequests = new Map()
    return loadState.reload({ silent: true })
  }
  onPageShow(load)
  useReload(load, { onClock: chinaDay }) // today's number of cards

  /** Loads the membership ahead, so that a tap opens the group at once. */
  function loadMembership({ id }: RecommendedGroup) {
    if (!store.isLogin) return undefined
    const request = membershipRequests.get(id) ?? fetchGroup(id).catch(() => undefined)
    membershipRequests.set(id, request)
    return request
  }

  /**
   * Opens the chat for members, and the page to join for everybody else. That page asks visitors to sign in, and they
   * return to it.
   */
  const openGroup = useTask(async (group: RecommendedGroup) => {
    const { id, memberCount } = group
    const loadedGroup = await loadMembership(group)
    if (topPage() !== page) return
    const groupNumber = group.number || loadedGroup?.number
    if (loadedGroup?.isMember) {
      const { name, remark } = loadedGroup // `group.name` may be the user's remark, which the address must not show
      return openChat(
        { kind: 'group', group_id: id },
        { groupNumber, groupName: name, groupRemark: remark, memberCount },
      )
    }
    // `invite` stands for any entry in the app, also without an invitation.
    await navigation
      .push(buildGroupJoinPath({ groupId: id, groupNumber, joinMethod: 'invite' }))
      .catch(() => toast('群聊入口打开失败'))
  })

  return { groups, loadState, load, loadMembership, openGroup }
}

export type RecommendedGroups = ReturnType<typeof useRecommendedGroups>
