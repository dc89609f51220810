import { computed, readonly, ref, watch } from 'vue'
import { isSameChat } from '@/domain/messages/chat'
import type { Chat } from '@/domain/messages/chat'
import { chatAt } from '@/domain/messages/openChat'
import { pages, usePage } from '@/platform/pages'

/**
 * Who goes from chat to chat by banners opens some of them again, over the page that has them already. A conversation
 * lives on the newest of these pages; below, it begins anew when the person comes back, with what they left above.
 */
export function useOnlyRoom(chat: Chat) {
  const page = usePage()
  const isAbove = computed(() => pages.value.slice(pages.value.indexOf(page) + 1)
    .some(({ path, query }) => path === page.path && isSameChat(chatAt(query), chat)))

  const isOnly = ref(true)
  watch(isAbove, (above) => { isOnly.value = !above }, { flush: 'post' }) // the page above has kept its draft by then
  return readonly(isOnly)
}
