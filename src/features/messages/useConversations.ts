import { onScopeDispose, reactive, ref, watch } from 'vue'
import { readConversations, serviceList } from '@/api/chats'
import type { ConversationRecord, ConversationRemoval } from '@/api/chats'
import type { ConversationUpdate } from '@/api/frames'
import { isOfGroup, readConversation } from '@/domain/messages/conversationRow'
import type { ChatSessionRow } from '@/domain/messages/conversationRow'
import { toast } from '@/platform/feedback'
import { onNetworkChange } from '@/platform/network'
import { SPARE } from '@/platform/storage'
import { clearGroupChatListDelete, rememberGroupChatListDelete, shouldAcceptGroupChatListItem } from '@/realtime/groupDeletions'
import { noticeCountRefresher } from '@/realtime/noticeCounts'
import { toProblem } from '@/screen/problem'
import type { Problem } from '@/screen/problem'
import { useStaleGuard } from '@/screen/useStaleGuard'
import { useAppStore } from '@/session/store'
import { userStorage } from '@/session/userStorage'
import { takeFirstPage, takeIn } from './rows'

const PAGE = 10

/** The last first page, shown at app start until the server responds, also offline. */
const lastSeen = userStorage('messages_first_page', SPARE)

/** The loaded conversations of the current user, unsorted. */
export function useConversations() {
  const store = useAppStore()
  const guard = useStaleGuard()
  const rows = ref<ChatSessionRow[]>([])
  const state = reactive({
    /** Number of server rows loaded so far. Some of them may be hidden. */
    reached: 0,
    finished: false,
    problem: undefined as Problem | undefined,
  })

  /** Pages load one after the other. A new login starts a new queue. */
  let queue = Promise.resolve()
  let login = Symbol('login')
  let isLoading = false
  /** Requests that haven't started yet. Equal calls share them. */
  const planned: { refresh?: Promise<void>, more?: Promise<void> } = {}
  /** Socket updates during a request: its response may be older. */
  let news: ChatSessionRow[] = []

  async function fetchPage(page: number, limit: number) {
    for (;;) {
      news = []
      const reads = noticeCountRefresher.getMutationGeneration()
      const reply = await serviceList({ page, limit })
      if (reply.status === 400) throw reply
      // A conversation was read during the request, so the unread counts in the response are outdated. Loads again.
      if (reads === noticeCountRefresher.getMutationGeneration()) return reply.data
    }
  }

  const readRows = (list: readonly ConversationRecord[]) => list.filter(item => shouldAcceptGroupChatListItem({ item })).map(item => readConversation(item, store.uid))

  async function load(page: number) {
    const wanted = guard.start()
    isLoading = true
    try {
      // Reloads all loaded pages: a conversation further down may have been read on another device, or changed while
      // the socket was disconnected.
      const limit = page === 1 ? Math.max(1, Math.ceil(state.reached / PAGE)) * PAGE : PAGE
      const { list, count } = await fetchPage(page, limit)
      if (!wanted()) return
      const start = (page - 1) * PAGE
      const isAll = list.length < PAGE || (count > 0 && start + list.length >= count)
      const fresh = readRows(list)
      if (page === 1) lastSeen.set(list.slice(0, PAGE))
      if (page === 1) takeFirstPage(rows.value, fresh, isAll || !state.reached)
      else takeIn(rows.value, fresh)
      takeIn(rows.value, news)
      if (page > 1 || isAll || !state.reached) Object.assign(state, { reached: start + list.length, finished: isAll })
      state.problem = undefined
    } catch (error) {
      const problem = await toProblem(error)
      if (store.token && !wanted()) return
      if (page === 1 && rows.value.length) toast(problem.text || '网络不可用，请检查后重试')
      if (page > 1 || !state.reached) state.problem = problem
    }
    isLoading = false
  }

  function plan(what: keyof typeof planned, work: () => Promise<void> | void) {
    const asked = login
    planned[what] ??= queue = queue.then(() => {
      if (asked !== login) return
      planned[what] = undefined
      return work()
    })
    return planned[what]!
  }

  /** Reloads the list. Calls during a request share one further request. */
  const refresh = () => plan('refresh', () => load(1))

  /** For pull-to-refresh: reloads the first page. The others load again when the user scrolls to them. */
  function startOver() {
    state.reached = 0
    return refresh()
  }

  const loadMore = () => plan('more', () => {
    if (!state.finished && !state.problem) return load(Math.floor(state.reached / PAGE) + 1)
  })

  function retry() {
    state.problem = undefined
    return loadMore()
  }

  function drop(isGone: (row: ChatSessionRow) => boolean) {
    const kept = rows.value.filter(row => !isGone(row))
    state.reached = Math.max(0, state.reached - rows.value.length + kept.length)
    rows.value = kept
    news = news.filter(row => !isGone(row))
  }

  function begin() {
    guard.cancel()
    login = Symbol('login')
    queue = Promise.resolve()
    planned.refresh = planned.more = undefined
    isLoading = false
    Object.assign(state, { reached: 0, finished: false, problem: undefined })
    rows.value = []
  }
  watch(() => store.token, begin, { flush: 'sync' })
  watch(() => store.uid, (uid) => {
    begin()
    if (uid && store.token) rows.value = readRows(readConversations({ list: lastSeen.get() })) // without the user id, a new token may belong to another user
  }, { flush: 'sync', immediate: true })
  onScopeDispose(onNetworkChange((online) => { if (online && state.problem?.kind === 'offline') void refresh() }))

  return {
    rows,
    state,
    refresh,
    startOver,
    loadMore,
    retry,

    /** Applies a conversation from the socket. */
    take({ item }: ConversationUpdate) {
      if (!item) return
      const fresh = readConversation(item, store.uid)
      if (isLoading) news.push(fresh)
      takeIn(rows.value, [fresh])
    },

    drop,

    /** Removes a deleted group. It stays if it has a newer message. */
    dropGroup(deletion: Partial<ConversationRemoval>) {
      const { groupId, deletedLastLogId } = rememberGroupChatListDelete(deletion) ?? {}
      if (!groupId) return
      const row = rows.value.find(isOfGroup(groupId))
      if (row && row.lastLogId > deletedLastLogId!) clearGroupChatListDelete(groupId)
      else drop(isOfGroup(groupId))
    },
  }
}

export type Conversations = ReturnType<typeof useConversations>
