import { computed, readonly, ref, watch } from 'vue'
import { isSameChat } from '@/domain/messages/chat'
import type { Chat } from '@/domain/messages/chat'
import { chatAt } from '@/domain/messages/openChat'
import { pages, usePage } from '@/platform/pages'

/**
 * Whether no page above shows the same chat: banners may open it a second time. Only the newest page has the
 * conversation. The older one restarts it on return, with the stored draft.
 */
export function useOnlyRoom(chat: Chat) {
  const page = usePage()
  const isAbove = computed(() => pages.value.slice(pages.value.indexOf(page) + 1)
    .some(({ path, query }) => path === page.path && isSameChat(chatAt(query), chat)))

  const isOnly = ref(true)
  watch(isAbove, (above) => { isOnly.value = !above }, { flush: 'post' }) // after the upper page has stored its draft
  return readonly(isOnly)
}
