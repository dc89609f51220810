import { onScopeDispose, reactive, ref } from 'vue'
import { searchChatRecords } from '@/api/groupMessages'
import { onMessagesRemoved } from '@/domain/messages/onMessagesRemoved'
import { searchHistory } from '@/domain/searchHistory'
import { useAppEvent } from '@/platform/events'
import { useDebouncedSearch } from '@/screen/useDebouncedSearch'
import { useLoad } from '@/screen/useLoad'
import { readSearchResults } from './searchResults'

const history = searchHistory('chat_search_history', {
  maxCount: 12,
  suggestions: ['今日报价', '现货', '算力', 'A100', '4090芯片'],
})

/** Maximum number of results of each kind: groups, members, messages, contacts. */
const MAX_RESULTS = 50

/** Searches while the user types. */
export function useChatSearch() {
  const keyword = ref('')
  const pastSearches = ref(history.read())
  /**
   * The text that was last searched for while typing. The first confirmation doesn't search for it again, further ones
   * do.
   */
  let lastSearched = ''
  const results = useLoad(
    async () => {
      const searchedText = keyword.value.trim()
      const { data } = await searchChatRecords(searchedText, MAX_RESULTS)
      const hasMore = Object.values(data).some(list => list.length >= MAX_RESULTS)
      return { data: { searchedText, rows: readSearchResults(data, searchedText), hasMore } }
    },
    {
      lazy: true,
      onFailure: () => {}, // no toast, because the page shows the error in place of the results
    },
  )

  function search() {
    lastSearched = keyword.value.trim()
    if (!lastSearched) return results.clear()
    const isSameSearch = results.data?.searchedText === lastSearched
    void (isSameSearch ? results.reload() : results.reset())
  }

  const debouncedSearch = useDebouncedSearch(keyword, search)
  // Searches again when the user has changed a remark, and when messages were deleted, perhaps while the socket was
  // closed.
  const refreshResults = () => {
    if (results.data?.searchedText) search()
  }
  useAppEvent('contactRemarkNameUpdated', refreshResults)
  useAppEvent('socket_open', refreshResults)
  onScopeDispose(onMessagesRemoved(refreshResults))

  /** Stores a search in the history once the user confirms it or opens a result, not while typing. */
  function saveToHistory() {
    history.add(keyword.value)
    pastSearches.value = history.read()
  }

  return reactive({
    keyword,
    pastSearches,
    results,
    saveToHistory,
    /** Searches at once, when the user confirms the text or taps an earlier search. */
    submit(text = keyword.value) {
      keyword.value = text
      saveToHistory()
      if (text.trim() !== lastSearched || results.failure) debouncedSearch.searchNow()
      lastSearched = '' // the next confirmation searches, also for the same text
      // Confirming an empty text shows that nothing was found.
      if (!text.trim()) results.setData({ searchedText: '', rows: [], hasMore: false })
    },
    clearHistory() {
      history.clear()
      pastSearches.value = []
    },
  })
}
