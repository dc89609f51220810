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
  const former = ref(history.read())
  /** The text that was searched for last, so that typing doesn't search for it twice. */
  let asked = ''
  const found = useLoad(async () => {
    const words = typed.value.trim()
    const { data } = await searchChatRecords(words, MAX_RESULTS)
    return { data: { words, rows: readFound(data, words), /** More results may exist. */ isCut: Object.values(data).some(list => list.length >= MAX_RESULTS) } }
  }, { lazy: true, onFailure: () => {} }) // the page shows the error in place of the results

  function search() {
    asked = typed.value.trim()
    if (!asked || found.failure) found.clear() // the old results belong to another text
    if (asked) void found.reload()
  }

  const typing = useDebouncedSearch(typed, search)
  // A name has changed, or a message may have been deleted.
  const renew = () => { if (found.data) search() }
  useAppEvent('contactRemarkNameUpdated', renew)
  useAppEvent('socket_open', renew)
  onScopeDispose(onGone(renew))

  /** Stores a search in the history once a result was opened, not while typing. */
  function remember() {
    history.remember(typed.value)
    former.value = history.read()
  }

  return reactive({
    typed,
    former,
    found,
    remember,
    confirm(words = typed.value) {
      typed.value = words
      remember()
      if (words.trim() !== asked || found.failure) typing.now()
      asked = '' // searches again, even for the same text
      if (!words.trim()) found.put({ words: '', rows: [], isCut: false })
    },
    forget() {
      history.forget()
      former.value = []
    },
  })
}
