import { computed, readonly, ref, watch } from 'vue'
import { isSameChat } from '@/domain/messages/chat'
import type { Chat } from '@/domain/messages/chat'
import { getChatFromQuery } from '@/domain/messages/openChat'
import { pages, usePage } from '@/platform/pages'

/**
 * Whether no page above this one shows the same chat. A message banner may open a chat a second time. Only the newest
 * page renders it; the older one renders it again on return, with the stored draft.
 */
export function useIsNewestRoom(chat: Chat) {
  const page = usePage()
  const hasNewerRoom = computed(() => pages.value.slice(pages.value.indexOf(page) + 1)
    .some(({ path, query }) => path === page.path && isSameChat(getChatFromQuery(query), chat)))

  const isNewest = ref(true)
  watch(hasNewerRoom, (hasNewer) => { isNewest.value = !hasNewer }, { flush: 'post' }) // after the newer page has stored its draft
  return readonly(isNewest)
}
