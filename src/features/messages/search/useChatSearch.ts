import { onScopeDispose, reactive, ref, shallowRef } from 'vue'
import { searchChatRecords } from '@/api/groupMessages'
import { onGone } from '@/domain/messages/onGone'
import { searchHistory } from '@/domain/searchHistory'
import { useAppEvent } from '@/platform/events'
import { toProblem } from '@/screen/problem'
import type { Problem } from '@/screen/problem'
import { useCurrent } from '@/screen/useCurrent'
import { useReloadOnReturn } from '@/screen/useReloadOnReturn'
import { useTypedSearch } from '@/screen/useTypedSearch'
import { readFound } from './found'
import type { Found } from './found'

const history = searchHistory('chat_search_history', { most: 12, suggested: ['今日报价', '现货', '算力', 'A100', '4090芯片'] })

/** Of each kind: groups, members, messages, contacts. */
const MOST = 50

/** Answers while somebody types. What was found last stays until the newest search has its answer. */
export function useChatSearch() {
  const typed = ref('')
  const former = ref(history.read())
  /** With the words that the rows belong to. */
  const found = shallowRef<{ words: string, rows: readonly Found[], /** There may be more. */ isCut?: boolean }>()
  const problem = shallowRef<Problem>()
  const running = ref(false)
  const current = useCurrent()
  /** What the person has typed was searched for by itself already. */
  let asked = ''

  async function search() {
    const words = asked = typed.value.trim()
    const isNewest = current.begin()
    problem.value = undefined
    running.value = Boolean(words)
    if (!words) return void (found.value = undefined)
    try {
      const { data } = await searchChatRecords(words, MOST)
      if (!isNewest()) return
      found.value = { words, rows: readFound(data, words), isCut: Object.values(data).some(list => list.length >= MOST) }
    } catch (error) {
      const reason = await toProblem(error)
      if (!isNewest() && reason.kind !== 'guest') return
      found.value = undefined // it belongs to other words
      problem.value = reason
    }
    running.value = false
  }

  const typing = useTypedSearch(typed, search)
  useReloadOnReturn(search, () => problem.value)
  // Somebody is called otherwise now, or something that was said is gone.
  const renew = () => { if (found.value) void search() }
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
    problem,
    running,
    remember,
    confirm(words = typed.value) {
      typed.value = words
      remember()
      if (words.trim() !== asked || problem.value) void typing.now()
      asked = '' // once more means anew
      if (!words.trim()) found.value = { words: '', rows: [] }
    },
    forget() {
      history.forget()
      former.value = []
    },
  })
}
