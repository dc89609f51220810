import { computed, onScopeDispose, ref, shallowRef, watch, watchEffect } from 'vue'
import { getGroupNotice } from '@/api/groups'
import { readGroupNotice } from '@/domain/groups/notice/notice'
import type { GroupNotice } from '@/domain/groups/notice/notice'
import { groupIdOf } from '@/domain/messages/chat'
import { useAppEvent } from '@/platform/events'
import { loadUnlessReconnecting } from '@/realtime/loadUnlessReconnecting'
import { useStaleGuard } from '@/screen/useStaleGuard'
import { userStorage } from '@/session/userStorage'
import { isKnown } from '../room'
import type { Room } from '../room'
import { shareInRoom } from '../shareInRoom'
import { isWithheld, nameNotice } from './banner'

const dismissed = userStorage('group_notice_banner_dismissed')

function createNotice(room: Room) {
  const notice = shallowRef<GroupNotice>()
  const isAway = ref(false)
  const isLoaded = ref(false)
  const guard = useStaleGuard()

  const groupId = () => groupIdOf(room.chat)
  const nameOf = (shown: GroupNotice) => `${room.me.id}:${groupId()}:${nameNotice(shown)}`

  function take(next: GroupNotice | undefined) {
    notice.value = next
    isAway.value = next !== undefined && nameOf(next) in (dismissed.getRecord() ?? {})
  }

  async function load() {
    if (!isKnown(room) || room.removal) return
    const isWanted = guard.start()
    try {
      const { data } = await getGroupNotice(groupId())
      if (isWanted()) take(readGroupNotice(data))
    } catch (error) {
      console.info('[chat] the notice is not known', error)
    }
    isLoaded.value = true
  }

  /**
   * Shown until the user closes it, or leaves the room with it in view. Waits for the group's record, which tells since
   * when the user is a member.
   */
  const isShown = computed(() =>
    notice.value !== undefined && !isAway.value && !room.removal && room.group.role !== '' && !isWithheld(notice.value, room.group.joinedAt))

  watchEffect(() => { room.headPending = !isLoaded.value || (notice.value !== undefined && room.group.role === '') })

  function remember(reason: 'close' | 'exit') {
    if (!notice.value || !isShown.value) return
    const mark = { group_id: groupId(), notice_id: notice.value.id ?? '', banner_id: nameNotice(notice.value), reason, time: Date.now() }
    dismissed.set({ ...dismissed.getRecord(), [nameOf(notice.value)]: mark })
  }

  useAppEvent('group_notice', ({ group_id, action, ...told }) => {
    if (group_id && String(group_id) !== String(groupId())) return
    guard.cancel() // a running request may return an older notice
    const next = action === 'delete' ? undefined : readGroupNotice(told)
    take(next)
    if (!next && !action) void load()
  })
  useAppEvent('socket_open', load) // a change may have been missed

  watch(() => room.visible && isKnown(room), (isSeen, wasSeen) => {
    if (wasSeen && !isSeen) remember('exit')
    if (isSeen) take(notice.value)
  })
  loadUnlessReconnecting(() => room.visible && isKnown(room), load)
  onScopeDispose(() => remember('exit'))

  return {
    notice,
    isShown,
    putAway() {
      remember('close')
      isAway.value = true
    },
    /** The owner or an admin has removed the notice. */
    clear: () => take(undefined),
    /** Shows the notice again after it was closed. */
    bringBack: () => { isAway.value = false },
  }
}

export const [provideNotice, useNotice] = shareInRoom(createNotice)
