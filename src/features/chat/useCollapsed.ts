import { ref } from 'vue'
import { userStorage } from '@/session/userStorage'

/** Whether the user has collapsed a part of the chat page. Stored on the phone, and the same for all chats. */
export function useCollapsed(key: 'chat_private_quick_messages_collapsed' | 'chat_private_profile_collapsed') {
  const stored = userStorage(key)
  // Earlier app versions may have stored `true` or '1'.
  const isCollapsed = ref([true, 1, '1'].includes(stored.get() as string))

  return {
    isCollapsed,
    toggle() {
      isCollapsed.value = !isCollapsed.value
      stored.set(isCollapsed.value ? 1 : 0)
    },
  }
}
