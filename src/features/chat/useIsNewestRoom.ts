import { computed, readonly, ref, watch } from 'vue'
import type { Chat } from '@/domain/messages/chat'
import { showsChat } from '@/domain/messages/openChat'
import { pages, usePage } from '@/platform/pages'

/**
 * Whether no page above this one shows the same chat. A user's profile, for example, may open a chat a second time.
 * Only the newest page renders it; the older one renders it again on return, with the stored draft.
 */
export function useIsNewestRoom(chat: Chat) {
  const page = usePage()
  const hasNewerRoom = computed(() =>
    pages.value.slice(pages.value.indexOf(page) + 1).some(other => showsChat(other, chat)),
  )

  const isNewest = ref(true)
  // `post`: after the newer page has stored its draft.
  watch(
    hasNewerRoom,
    hasNewer => {
      isNewest.value = !hasNewer
    },
    { flush: 'post' },
  )
  return readonly(isNewest)
}
