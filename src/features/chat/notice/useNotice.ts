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
  const isDismissed = ref(false)
  const isLoaded = ref(false)
  const guard = useStaleGuard()

  const groupId = () => groupIdOf(room.chat)
  const getDismissalKey = (shown: GroupNotice) => `${room.me.id}:${groupId()}:${nameNotice(shown)}`

  function setNotice(next: GroupNotice | undefined) {
    notice.value = next
    isDismissed.value = next !== undefined && getDismissalKey(next) in (dismissed.getRecord() ?? {})
  }

  async function load() {
    if (!isKnown(room) || room.removal) return
    const isWanted = guard.start()
    try {
      const { data } = await getGroupNotice(groupId())
      if (isWanted()) setNotice(readGroupNotice(data))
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
    notice.value !== undefined && !isDismissed.value && !room.removal && room.group.role !== '' && !isWithheld(notice.value, room.group.joinedAt))

  watchEffect(() => { room.headPending = !isLoaded.value || (notice.value !== undefined && room.group.role === '') })

  function saveDismissal(reason: 'close' | 'exit') {
    if (!notice.value || !isShown.value) return
    const dismissal = { group_id: groupId(), notice_id: notice.value.id ?? '', banner_id: nameNotice(notice.value), reason, time: Date.now() }
    dismissed.set({ ...dismissed.getRecord(), [getDismissalKey(notice.value)]: dismissal })
  }

  useAppEvent('group_notice', ({ group_id, action, ...record }) => {
    if (group_id && String(group_id) !== String(groupId())) return
    guard.cancel() // a running request may return an older notice
    const next = action === 'delete' ? undefined : readGroupNotice(record)
    setNotice(next)
    if (!next && !action) void load()
  })
  useAppEvent('socket_open', load) // a change may have been missed

  watch(() => room.visible && isKnown(room), (isSeen, wasSeen) => {
    if (wasSeen && !isSeen) saveDismissal('exit')
    if (isSeen) setNotice(notice.value)
  })
  loadUnlessReconnecting(() => room.visible && isKnown(room), load)
  onScopeDispose(() => saveDismissal('exit'))

  return {
    notice,
    isShown,
    dismiss() {
      saveDismissal('close')
      isDismissed.value = true
    },
    /** The owner or an admin has removed the notice. */
    clear: () => setNotice(undefined),
    /** Shows the notice again after it was closed. */
    bringBack: () => { isDismissed.value = false },
  }
}

export const [provideNotice, useNotice] = shareInRoom(createNotice)
