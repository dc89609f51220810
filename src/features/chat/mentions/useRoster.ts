import { shallowReactive, watch } from 'vue'
import { getGroupMemberList } from '@/api/groups'
import { onGroupChange } from '@/domain/groups/onGroupChange'
import { groupIdOf } from '@/domain/messages/chat'
import { useCurrent } from '@/screen/useCurrent'
import { isKnown } from '../room'
import type { Room } from '../room'
import { shareInRoom } from '../shareInRoom'
import { readRoster } from './roster'
import type { Callable } from './roster'

/** Who is in the group. */
interface Roster {
  members: readonly Callable[]
  loading: boolean
  /** Answers whether the list is there. */
  load: () => Promise<boolean>
}

/**
 * The members are there before anybody calls one: rows and notices take their names from them, too. After somebody
 * came or went the list is read again, when it is needed.
 */
function createRoster(room: Room) {
  const isHere = useCurrent().begin()
  let isOutdated = true
  let running: Promise<boolean> | undefined

  async function ask(): Promise<boolean> {
    if (room.chat.kind !== 'group' || !isKnown(room)) return false
    roster.loading = true
    isOutdated = false
    try {
      const { data } = await getGroupMemberList(room.chat.group_id)
      if (!isHere()) return false
      const all = readRoster(data)
      room.names = new Map(all.flatMap(({ uid, homeId, name }) => [[String(uid), name], [String(homeId), name]] as const))
      roster.members = all.filter(({ uid }) => String(uid) !== String(room.me.id))
    } catch (error) {
      isOutdated = true
      console.warn('[chat] the members of the group are not known', error)
    } finally {
      roster.loading = false
    }
    return roster.members.length > 0
  }

  const roster = shallowReactive<Roster>({
    members: [],
    loading: false,
    load: async (): Promise<boolean> => isOutdated || running ? running ??= ask().finally(() => { running = undefined }) : true,
  })

  watch(() => isKnown(room), () => roster.load(), { immediate: true })
  watch(() => room.group.memberCount, (_, before) => { isOutdated ||= before !== null })
  onGroupChange(() => groupIdOf(room.chat), () => { isOutdated = true })
  return roster
}

export const [provideRoster, useRoster] = shareInRoom(createRoster)
