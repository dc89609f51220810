import { computed, onScopeDispose, ref, shallowRef, watch, watchEffect } from 'vue'
import { getGroupNotice } from '@/api/groups'
import { readGroupNotice } from '@/domain/groups/notice/notice'
import type { GroupNotice } from '@/domain/groups/notice/notice'
import { getGroupId } from '@/domain/messages/chat'
import { useAppEvent } from '@/platform/events'
import { loadUnlessReconnecting } from '@/realtime/loadUnlessReconnecting'
import { useStaleGuard } from '@/screen/useStaleGuard'
import { userStorage } from '@/session/userStorage'
import { createInjectionState } from '../createInjectionState'
import { hasChatId } from '../room'
import type { Room } from '../room'
import { isHiddenFromMember, getNoticeKey } from './banner'

const dismissals = userStorage('group_notice_banner_dismissed')

function createNotice(room: Room) {
  const notice = shallowRef<GroupNotice>()
  const isDismissed = ref(false)
  const isLoaded = ref(false)
  const guard = useStaleGuard()

  const groupId = () => getGroupId(room.chat)
  const getDismissalKey = (groupNotice: GroupNotice) => `${room.me.id}:${groupId()}:${getNoticeKey(groupNotice)}`

  function setNotice(newNotice: GroupNotice | undefined) {
    notice.value = newNotice
    isDismissed.value = newNotice !== undefined && getDismissalKey(newNotice) in (dismissals.getRecord() ?? {})
  }

  async function load() {
    if (!hasChatId(room) || room.removalReason) return
    const isCurrent = guard.start()
    try {
      const { data } = await getGroupNotice(groupId())
      if (isCurrent()) setNotice(readGroupNotice(data))
    } catch (error) {
      console.info('[chat] the group\'s notice could not be loaded', error)
    }
    isLoaded.value = true
  }

  /**
   * The notice is shown until the user closes it or leaves the room. It waits for the group's record, which contains since
   * when the user is a member.
   */
  const isShown = computed(() =>
    notice.value !== undefined && !isDismissed.value && !room.removalReason && room.group.role !== '' && !isHiddenFromMember(notice.value, room.group.joinedAt))

  watchEffect(() => { room.isHeaderLoading = !isLoaded.value || (notice.value !== undefined && room.group.role === '') })

  function saveDismissal(reason: 'close' | 'exit') {
    if (!notice.value || !isShown.value) return
    const dismissal = { group_id: groupId(), notice_id: notice.value.id ?? '', banner_id: getNoticeKey(notice.value), reason, time: Date.now() }
    dismissals.set({ ...dismissals.getRecord(), [getDismissalKey(notice.value)]: dismissal })
  }

  useAppEvent('group_notice', ({ group_id, action, ...record }) => {
    if (group_id && String(group_id) !== String(groupId())) return
    guard.cancel() // a running request may return an older notice
    const newNotice = action === 'delete' ? undefined : readGroupNotice(record)
    setNotice(newNotice)
    if (!newNotice && !action) void load()
  })
  useAppEvent('socket_open', load) // a change may have been missed

  watch(() => room.visible && hasChatId(room), (isSeen, wasSeen) => {
    if (wasSeen && !isSeen) saveDismissal('exit')
    if (isSeen) setNotice(notice.value)
  })
  loadUnlessReconnecting(() => room.visible && hasChatId(room), load)
  onScopeDispose(() => saveDismissal('exit'))

  return {
    notice,
    isShown,
    dismiss() {
      saveDismissal('close')
      isDismissed.value = true
    },
    /** For a notice that the user has deleted. */
    clear: () => setNotice(undefined),
    /** Shows the notice again after it was closed. */
    bringBack: () => { isDismissed.value = false },
  }
}

export const [provideNotice, useNotice] = createInjectionState(createNotice)
