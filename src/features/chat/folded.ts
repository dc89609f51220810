import { ref } from 'vue'
import { userStorage } from '@/session/userStorage'

/** Whether the user has folded a part of the room. Stored, and the same for all chats. */
export function useFolded(key: 'chat_private_quick_messages_collapsed' | 'chat_private_profile_collapsed') {
  const kept = userStorage(key)
  const isFolded = ref([true, 1, '1'].includes(kept.get() as string))

  return {
    isFolded,
    toggle() {
      isFolded.value = !isFolded.value
      kept.set(isFolded.value ? 1 : 0)
    },
  }
}
