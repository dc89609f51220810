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
import { mergeFirstPage, mergeRows } from './rows'

const PAGE = 10

/** The last first page, shown at app start until the server responds, also offline. */
const storedFirstPage = userStorage('messages_first_page', SPARE)

/** The loaded conversations of the current user, unsorted. */
export function useConversations() {
  const store = useAppStore()
  const guard = useStaleGuard()
  const rows = ref<ChatSessionRow[]>([])
  const state = reactive({
    /** Number of server rows loaded so far. Some of them may be hidden. */
    loadedCount: 0,
    finished: false,
    problem: undefined as Problem | undefined,
  })

  /** Pages load one after the other. A new login starts a new queue. */
  let queue = Promise.resolve()
  let login = Symbol('login')
  let isLoading = false
  /** Requests that haven't started yet. Equal calls share them. */
  const queued: { refresh?: Promise<void>, more?: Promise<void> } = {}
  /** Socket updates during a request: its response may be older. */
  let liveRows: ChatSessionRow[] = []

  async function fetchPage(page: number, limit: number) {
    for (;;) {
      liveRows = []
      const generation = noticeCountRefresher.getMutationGeneration()
      const reply = await serviceList({ page, limit })
      if (reply.status === 400) throw reply
      // A conversation was read during the request, so the unread counts in the response are outdated. Loads again.
      if (generation === noticeCountRefresher.getMutationGeneration()) return reply.data
    }
  }

  const readRows = (list: readonly ConversationRecord[]) => list.filter(item => shouldAcceptGroupChatListItem({ item })).map(item => readConversation(item, store.uid))

  async function load(page: number) {
    const isWanted = guard.start()
    isLoading = true
    try {
      // Reloads all loaded pages: a conversation further down may have been read on another device, or changed while
      // the socket was disconnected.
      const limit = page === 1 ? Math.max(1, Math.ceil(state.loadedCount / PAGE)) * PAGE : PAGE
      const { list, count } = await fetchPage(page, limit)
      if (!isWanted()) return
      const start = (page - 1) * PAGE
      const isAll = list.length < PAGE || (count > 0 && start + list.length >= count)
      const fresh = readRows(list)
      if (page === 1) storedFirstPage.set(list.slice(0, PAGE))
      if (page === 1) mergeFirstPage(rows.value, fresh, isAll || !state.loadedCount)
      else mergeRows(rows.value, fresh)
      mergeRows(rows.value, liveRows)
      if (page > 1 || isAll || !state.loadedCount) Object.assign(state, { loadedCount: start + list.length, finished: isAll })
      state.problem = undefined
    } catch (error) {
      const problem = await toProblem(error)
      if (store.token && !isWanted()) return
      if (page === 1 && rows.value.length) toast(problem.text || '网络不可用，请检查后重试')
      if (page > 1 || !state.loadedCount) state.problem = problem
    }
    isLoading = false
  }

  function enqueue(kind: keyof typeof queued, work: () => Promise<void> | void) {
    const loginAtCall = login
    queued[kind] ??= queue = queue.then(() => {
      if (loginAtCall !== login) return
      queued[kind] = undefined
      return work()
    })
    return queued[kind]!
  }

  /** Reloads the list. Calls during a request share one further request. */
  const refresh = () => enqueue('refresh', () => load(1))

  /** For pull-to-refresh: reloads the first page. The others load again when the user scrolls to them. */
  function reloadFirstPage() {
    state.loadedCount = 0
    return refresh()
  }

  const loadMore = () => enqueue('more', () => {
    if (!state.finished && !state.problem) return load(Math.floor(state.loadedCount / PAGE) + 1)
  })

  function retry() {
    state.problem = undefined
    return loadMore()
  }

  function removeRows(isGone: (row: ChatSessionRow) => boolean) {
    const kept = rows.value.filter(row => !isGone(row))
    state.loadedCount = Math.max(0, state.loadedCount - rows.value.length + kept.length)
    rows.value = kept
    liveRows = liveRows.filter(row => !isGone(row))
  }

  function reset() {
    guard.cancel()
    login = Symbol('login')
    queue = Promise.resolve()
    queued.refresh = queued.more = undefined
    isLoading = false
    Object.assign(state, { loadedCount: 0, finished: false, problem: undefined })
    rows.value = []
  }
  watch(() => store.token, reset, { flush: 'sync' })
  watch(() => store.uid, (uid) => {
    reset()
    if (uid && store.token) rows.value = readRows(readConversations({ list: storedFirstPage.get() })) // without the user id, a new token may belong to another user
  }, { flush: 'sync', immediate: true })
  onScopeDispose(onNetworkChange((online) => { if (online && state.problem?.kind === 'offline') void refresh() }))

  return {
    rows,
    state,
    refresh,
    reloadFirstPage,
    loadMore,
    retry,

    /** Applies a conversation from the socket. */
    applyUpdate({ item }: ConversationUpdate) {
      if (!item) return
      const fresh = readConversation(item, store.uid)
      if (isLoading) liveRows.push(fresh)
      mergeRows(rows.value, [fresh])
    },

    removeRows,

    /** Removes a deleted group. It stays if it has a newer message. */
    removeGroup(deletion: Partial<ConversationRemoval>) {
      const { groupId, deletedLastLogId } = rememberGroupChatListDelete(deletion) ?? {}
      if (!groupId) return
      const row = rows.value.find(isOfGroup(groupId))
      if (row && row.lastLogId > deletedLastLogId!) clearGroupChatListDelete(groupId)
      else removeRows(isOfGroup(groupId))
    },
  }
}

export type Conversations = ReturnType<typeof useConversations>
