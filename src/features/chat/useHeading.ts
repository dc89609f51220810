import { computed, shallowRef, watch } from 'vue'
import { getUserDetail, hasServiceApi } from '@/api/chats'
import { getStoreDetail } from '@/api/stores'
import { firstNonEmptyText, isRecord } from '@/domain/messages/fields'
import type { Fields } from '@/domain/messages/fields'
import { getUserDisplayName } from '@/domain/people/names'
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
      if (!isHere() || isLoginFailure(error)) return
      toast(getErrorMessage(error, '客服暂不在线'))
      goBack()
    }
  }

  const { chat } = room
  if (chat.kind === 'private') {
    watch(() => room.visible, (visible) => { if (visible) void load(getUserDetail(chat.uuid), person) }, { immediate: true })
  }
  if (chat.kind === 'service') {
    if (Number(chat.mer_id)) void load(getStoreDetail(chat.mer_id), store)
    void checkService(chat.mer_id)
  }

  return {
    title: computed(() => {
      if (chat.kind === 'group') return room.group.remark || room.group.name || '群聊'
      if (chat.kind === 'private') return person.value ? getUserDisplayName(person.value) : ''
      return firstNonEmptyText(store.value?.mer_name) || '客服聊天'
    }),
    store,
  }
}
