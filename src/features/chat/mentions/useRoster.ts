import { ref, shallowReactive, watch } from 'vue'
import type { GroupMemberRow } from '@/api/groups'
import { loadMemberPages } from '@/domain/groups/members'
import { onGroupChange } from '@/domain/groups/onGroupChange'
import { getGroupId } from '@/domain/messages/chat'
import { useReload } from '@/screen/useReload'
import { useStaleGuard } from '@/screen/useStaleGuard'
import { createInjectionState } from '../createInjectionState'
import { isChatIdKnown } from '../room'
import type { Room } from '../room'
import { readRoster } from './roster'
import type { MentionableMember } from './roster'

interface Roster {
  members: readonly MentionableMember[]
  loading: boolean
  /** Returns false if the members couldn't be loaded and none are known from an earlier load. */
  load: () => Promise<boolean>
}

/**
 * The group's members. The first page loads with the room, for the names and avatars in messages. The other pages load
 * with the first mention. After a member has joined or left, the next mention loads the list again.
 */
function createRoster(room: Room) {
  const isCurrent = useStaleGuard().start() // false after unmount or a login change
  let isOutdated = true
  const hasFailed = ref(false)
  let hasAllMembers = false
  /** The latest load. The next one starts when it ends. */
  let queue = Promise.resolve(false)

  async function fetchMembers(loadsAll: boolean): Promise<boolean> {
    if (room.chat.kind !== 'group' || !isChatIdKnown(room)) return false
    if (!isOutdated && (hasAllMembers || !loadsAll)) return true
    roster.loading = true
    isOutdated = hasAllMembers = false // a member who joins or leaves during the load sets `isOutdated` again
    try {
      let rows: GroupMemberRow[] = []
      for await (const rowsSoFar of loadMemberPages({ groupId: room.chat.group_id })) {
        if (!isCurrent()) return false
        rows = rowsSoFar
        if (!loadsAll) break
        if (!roster.members.length) setMembers(rows) // shows the first page while the others load
      }
      setMembers(rows)
      hasAllMembers = loadsAll
      hasFailed.value = false
    } catch (error) {
      isOutdated = true
      hasFailed.value = !roster.members.length
      console.warn("[chat] the group's members could not be loaded", error)
    } finally {
      roster.loading = false
    }
    return roster.members.length > 0 || !isOutdated // the user can be the only member
  }

  function setMembers(rows: readonly GroupMemberRow[]) {
    const allMembers = readRoster(rows)
    const namesById = new Map<string, string>()
    const avatarsById = new Map<string, string>()
    for (const { uid, profileId, name, avatar } of allMembers) {
      // Messages refer to their sender by either id.
      for (const id of [uid, profileId]) {
        namesById.set(String(id), name)
        avatarsById.set(String(id), avatar)
      }
    }
    room.avatarsById = avatarsById // before the names, because message rows only watch those
    room.namesById = namesById
    roster.members = allMembers.filter(({ uid }) => String(uid) !== String(room.me.id))
  }

  const load = (loadsAll: boolean) => (queue = queue.then(() => fetchMembers(loadsAll)))
  const roster = shallowReactive<Roster>({ members: [], loading: false, load: () => load(true) })

  const loadFirstPage = () => load(false)
  watch(() => isChatIdKnown(room), loadFirstPage, { immediate: true })
  useReload(loadFirstPage, { hasFailed: () => hasFailed.value })

  watch(
    () => room.group.memberCount,
    (_, previousCount) => {
      isOutdated ||= previousCount !== null // null: the group has just loaded
    },
  )
  onGroupChange(
    () => getGroupId(room.chat),
    () => {
      isOutdated = true
    },
  )
  return roster
}

export const [provideRoster, useRoster] = createInjectionState(createRoster)
