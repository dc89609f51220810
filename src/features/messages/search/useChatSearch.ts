import { onScopeDispose, reactive, ref } from 'vue'
import { searchChatRecords } from '@/api/groupMessages'
import { onGone } from '@/domain/messages/onGone'
import { searchHistory } from '@/domain/searchHistory'
import { useAppEvent } from '@/platform/events'
import { useDebouncedSearch } from '@/screen/useDebouncedSearch'
import { useLoad } from '@/screen/useLoad'
import { readFound } from './found'

const history = searchHistory('chat_search_history', { most: 12, suggested: ['今日报价', '现货', '算力', 'A100', '4090芯片'] })

/** Maximum number of results of each kind: groups, members, messages, contacts. */
const MAX_RESULTS = 50

/** Searches while the user types. The last results stay until the new ones arrive. */
export function useChatSearch() {
  const typed = ref('')
  const pastSearches = ref(history.read())
  /** The text that was searched for last, so that typing doesn't search for it twice. */
  let lastSearched = ''
  const found = useLoad(async () => {
    const words = typed.value.trim()
    const { data } = await searchChatRecords(words, MAX_RESULTS)
    return { data: { words, rows: readFound(data, words), /** More results may exist. */ isCut: Object.values(data).some(list => list.length >= MAX_RESULTS) } }
  }, { lazy: true, onFailure: () => {} }) // the page shows the error in place of the results

  function search() {
    lastSearched = typed.value.trim()
    if (!lastSearched || found.failure) found.clear() // the old results belong to another text
    if (lastSearched) void found.reload()
  }

  const debouncedSearch = useDebouncedSearch(typed, search)
  // A name has changed, or a message may have been deleted.
  const refreshResults = () => { if (found.data) search() }
  useAppEvent('contactRemarkNameUpdated', refreshResults)
  useAppEvent('socket_open', refreshResults)
  onScopeDispose(onGone(refreshResults))

  /** Stores a search in the history once a result was opened, not while typing. */
  function remember() {
    history.remember(typed.value)
    pastSearches.value = history.read()
  }

  return reactive({
    typed,
    pastSearches,
    found,
    remember,
    confirm(words = typed.value) {
      typed.value = words
      remember()
      if (words.trim() !== lastSearched || found.failure) debouncedSearch.now()
      lastSearched = '' // searches again, even for the same text
      if (!words.trim()) found.put({ words: '', rows: [], isCut: false })
    },
    clearHistory() {
      history.forget()
      pastSearches.value = []
    },
  })
}
