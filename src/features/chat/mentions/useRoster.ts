import { shallowReactive, watch } from 'vue'
import type { GroupMemberRow } from '@/api/groups'
import { walkMembers } from '@/domain/groups/members'
import { onGroupChange } from '@/domain/groups/onGroupChange'
import { groupIdOf } from '@/domain/messages/chat'
import { useAppEvent } from '@/platform/events'
import { useStaleGuard } from '@/screen/useStaleGuard'
import { isKnown } from '../room'
import type { Room } from '../room'
import { shareInRoom } from '../shareInRoom'
import { readRoster } from './roster'
import type { Callable } from './roster'

interface Roster {
  members: readonly Callable[]
  loading: boolean
  /** Returns whether the list is loaded. */
  load: () => Promise<boolean>
}

/**
 * The group's members. The first page loads with the room: message rows and notices take names and avatars from it. Further pages
 * load with the first mention. After a member has joined or left, the next use reloads the list.
 */
function createRoster(room: Room) {
  const isHere = useStaleGuard().start()
  let isOutdated = true
  let isWhole = false
  let queue = Promise.resolve(false)

  async function fetchMembers(whole: boolean): Promise<boolean> {
    if (room.chat.kind !== 'group' || !isKnown(room)) return false
    if (!isOutdated && (isWhole || !whole)) return true
    roster.loading = true
    isOutdated = isWhole = false
    try {
      let rows: GroupMemberRow[] = []
      for await (rows of walkMembers({ groupId: room.chat.group_id })) {
        if (!isHere()) return false
        if (!whole) break
        if (!roster.members.length) setMembers(rows)
      }
      setMembers(rows)
      isWhole = whole
    } catch (error) {
      isOutdated = true
      console.warn('[chat] the members of the group are not known', error)
    } finally {
      roster.loading = false
    }
    return roster.members.length > 0
  }

  function setMembers(rows: readonly GroupMemberRow[]) {
    const all = readRoster(rows)
    room.faces = new Map(all.flatMap(({ uid, homeId, avatar }) => [[String(uid), avatar], [String(homeId), avatar]] as const))
    room.names = new Map(all.flatMap(({ uid, homeId, name }) => [[String(uid), name], [String(homeId), name]] as const))
    roster.members = all.filter(({ uid }) => String(uid) !== String(room.me.id))
  }

  const load = (whole: boolean) => queue = queue.then(() => fetchMembers(whole))
  const roster = shallowReactive<Roster>({ members: [], loading: false, load: () => load(true) })

  watch(() => isKnown(room), () => load(false), { immediate: true })
  useAppEvent('socket_open', () => { queue = queue.then(isLoaded => isLoaded || fetchMembers(false)) })
  watch(() => room.group.memberCount, (_, before) => { isOutdated ||= before !== null })
  onGroupChange(() => groupIdOf(room.chat), () => { isOutdated = true })
  return roster
}

export const [provideRoster, useRoster] = shareInRoom(createRoster)
