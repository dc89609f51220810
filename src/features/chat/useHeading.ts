import { computed, shallowRef, watch } from 'vue'
import { getUserDetail, hasServiceApi } from '@/api/chats'
import { getStoreDetail } from '@/api/stores'
import { firstNonEmptyText, isRecord } from '@/domain/messages/fields'
import type { Fields } from '@/domain/messages/fields'
import { getUserDisplayName } from '@/domain/people/names'
import { useAppEvent } from '@/platform/events'
import { toast } from '@/platform/feedback'
import { goBack } from '@/platform/pages'
import { useCurrent } from '@/screen/useCurrent'
import { getErrorMessage, isLoginFailure } from '@/session/errors'
import type { Room } from './room'

/** Whom one is talking to, as it stands above the messages. */
export function useHeading(room: Room) {
  const isHere = useCurrent().begin()
  const person = shallowRef<Fields>()
  const store = shallowRef<Fields>()

  const load = (call: Promise<{ data: unknown }>, place: typeof person) => call
    .then(({ data }) => { if (isHere() && isRecord(data)) place.value = data })
    .catch(error => console.warn('[chat] the other side is not known', error))

  async function checkService(merchantId: string | number) {
    try {
      await hasServiceApi(merchantId)
    } catch (error) {
      const isRefused = isRecord(error) && 'status' in error // otherwise only the line is down
      if (!isHere() || isLoginFailure(error) || !isRefused) return
      toast(getErrorMessage(error, '客服暂不在线'))
      goBack()
    }
  }

  const { chat } = room
  function loadOther() {
    if (chat.kind === 'private') void load(getUserDetail(chat.uuid), person)
    if (chat.kind === 'service' && Number(chat.mer_id) && !store.value) void load(getStoreDetail(chat.mer_id), store)
  }
  watch(() => room.visible, (visible) => { if (visible) loadOther() }, { immediate: true })
  useAppEvent('socket_open', () => { if (!person.value) loadOther() })
  if (chat.kind === 'service') void checkService(chat.mer_id)

  return {
    title: computed(() => {
      if (chat.kind === 'group') return room.group.remark || room.group.name || '群聊'
      if (chat.kind === 'private') return person.value ? getUserDisplayName(person.value) : ''
      return firstNonEmptyText(store.value?.mer_name) || '客服聊天'
    }),
    store,
  }
}
