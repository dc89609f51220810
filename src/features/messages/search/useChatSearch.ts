import { onScopeDispose, reactive, ref } from 'vue'
import { searchChatRecords } from '@/api/groupMessages'
import { onGone } from '@/domain/messages/onGone'
import { searchHistory } from '@/domain/searchHistory'
import { useAppEvent } from '@/platform/events'
import { useLoad } from '@/screen/useLoad'
import { useTypedSearch } from '@/screen/useTypedSearch'
import { readFound } from './found'

const history = searchHistory('chat_search_history', { most: 12, suggested: ['今日报价', '现货', '算力', 'A100', '4090芯片'] })

/** Of each kind: groups, members, messages, contacts. */
const MOST = 50

/** Answers while somebody types. What was found last stays until the newest search has its answer. */
export function useChatSearch() {
  const typed = ref('')
  const former = ref(history.read())
  /** What the person has typed was searched for by itself already. */
  let asked = ''
  const found = useLoad(async () => {
    const words = typed.value.trim()
    const { data } = await searchChatRecords(words, MOST)
    return { data: { words, rows: readFound(data, words), /** There may be more. */ isCut: Object.values(data).some(list => list.length >= MOST) } }
  }, { lazy: true, onFailure: () => {} }) // the page says it in the place of the results

  function search() {
    asked = typed.value.trim()
    if (!asked || found.failure) found.clear() // what was there belongs to other words
    if (asked) void found.reload()
  }

  const typing = useTypedSearch(typed, search)
  // Somebody is called otherwise now, or something that was said is gone.
  const renew = () => { if (found.data) search() }
  useAppEvent('contactRemarkNameUpdated', renew)
  useAppEvent('socket_open', renew)
  onScopeDispose(onGone(renew))

  /** Words that led somewhere are worth keeping; what was typed on the way there isn't. */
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
      asked = '' // once more means anew
      if (!words.trim()) found.put({ words: '', rows: [], isCut: false })
    },
    forget() {
      history.forget()
      former.value = []
    },
  })
}
