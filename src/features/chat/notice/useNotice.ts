import { computed, inject, onScopeDispose, provide, ref, shallowRef, watch } from 'vue'
import type { InjectionKey, Ref } from 'vue'
import { getGroupNotice } from '@/api/groups'
import { readGroupNotice } from '@/domain/groups/notice/notice'
import type { GroupNotice } from '@/domain/groups/notice/notice'
import { getChatListGroupId } from '@/domain/messages/chat'
import { useAppEvent } from '@/platform/events'
import { appInFront } from '@/platform/lifecycle'
import { useCurrent } from '@/screen/useCurrent'
import { personal } from '@/session/personalStore'
import { isKnown } from '../room'
import type { Room } from '../room'
import { isWithheld, nameNotice } from './banner'

interface Notice {
  notice: Readonly<Ref<GroupNotice | undefined>>
  /** Stands above the messages until the person has put it away, or has left the room with it in sight. */
  isShown: Readonly<Ref<boolean>>
  putAway: () => void
  /** The owner or an admin has taken it back. */
  clear: () => void
  /** Once more, whatever the person did with it. */
  bringBack: () => void
}

const key: InjectionKey<Notice> = Symbol('notice')
const dismissed = personal('group_notice_banner_dismissed')

export function provideNotice(room: Room) {
  const notice = shallowRef<GroupNotice>()
  const isAway = ref(false)
  const current = useCurrent()

  const groupId = () => room.chat.kind === 'group' ? room.chat.group_id : 0
  const nameOf = (shown: GroupNotice) => `${room.me.id}:${groupId()}:${nameNotice(shown)}`

  function take(next: GroupNotice | undefined) {
    notice.value = next
    isAway.value = next !== undefined && nameOf(next) in (dismissed.getRecord() ?? {})
  }

  async function load() {
    if (!isKnown(room) || room.removal) return
    const isWanted = current.begin()
    try {
      const { data } = await getGroupNotice(groupId())
      if (isWanted()) take(readGroupNotice(data))
    } catch (error) {
      console.info('[chat] the notice is not known', error)
    }
  }

  /** Waits for the group's record: that tells since when the person is a member. */
  const isShown = computed(() =>
    notice.value !== undefined && !isAway.value && !room.removal && room.group.role !== '' && !isWithheld(notice.value, room.group.joinedAt))

  function remember(reason: 'close' | 'exit') {
    if (!notice.value || !isShown.value) return
    const mark = { group_id: groupId(), notice_id: notice.value.id ?? '', banner_id: nameNotice(notice.value), reason, time: Date.now() }
    dismissed.set({ ...dismissed.getRecord(), [nameOf(notice.value)]: mark })
  }

  useAppEvent('group_notice', (payload) => {
    const id = getChatListGroupId(payload)
    if (id && String(id) !== String(groupId())) return
    current.cancel() // what is on its way is older
    const action = String(payload.action ?? payload.event ?? '').toLowerCase()
    const next = /^(deleted?|removed?)$/.test(action) ? undefined : readGroupNotice(payload)
    take(next)
    if (!next && !action) void load()
  })
  useAppEvent('socket_open', load) // a change may have been missed

  watch(() => room.visible && appInFront.value && isKnown(room), (isSeen, wasSeen) => {
    if (wasSeen && !isSeen) remember('exit')
    if (!isSeen) return
    take(notice.value)
    void load()
  }, { immediate: true })
  onScopeDispose(() => remember('exit'))

  const offered: Notice = {
    notice,
    isShown,
    putAway() {
      remember('close')
      isAway.value = true
    },
    clear: () => take(undefined),
    bringBack: () => { isAway.value = false },
  }
  provide(key, offered)
  return offered
}

export const useNotice = () => inject(key)!
