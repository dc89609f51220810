import { onScopeDispose, reactive, ref, watch } from 'vue'
import { parseStoredConversations, serviceList } from '@/api/chats'
import type { ConversationRecord, ConversationRemoval } from '@/api/chats'
import type { ConversationUpdate } from '@/api/frames'
import { belongsToGroup, readConversation } from '@/domain/messages/conversationRow'
import type { ChatSessionRow } from '@/domain/messages/conversationRow'
import { toast } from '@/platform/feedback'
import { onNetworkChange } from '@/platform/network'
import { EVICTABLE } from '@/platform/storage'
import { clearGroupChatListDelete, rememberGroupChatListDelete, shouldAcceptGroupChatListItem } from '@/realtime/groupDeletions'
import { noticeCountRefresher } from '@/realtime/noticeCounts'
import { toProblem } from '@/screen/problem'
import type { Problem } from '@/screen/problem'
import { useStaleGuard } from '@/screen/useStaleGuard'
import { useAppStore } from '@/session/store'
import { userStorage } from '@/session/userStorage'
import { mergeFirstPage, mergeRows } from './mergeRows'

const PAGE_SIZE = 10

/** The latest first page, shown at app start until the server replies, also offline. */
const storedFirstPage = userStorage('messages_first_page', EVICTABLE)

/**
 * Whether an update may have arrived late or twice: its last message is older than the row's, or the same with more unread
 * messages. An older last message is also right after the newest one was deleted.
 */
const mayBeOlder = (update: ChatSessionRow, { lastLogId, unreadCount }: ChatSessionRow) =>
  update.lastLogId > 0 && (update.lastLogId < lastLogId || (update.lastLogId === lastLogId && update.unreadCount > unreadCount))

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
  let loginId = Symbol('login')
  let isLoading = false
  /** Requests that haven't started yet. Equal calls share them. */
  const queuedLoads: { refresh?: Promise<void>, more?: Promise<void> } = {}
  /** Socket updates during a request. The request's reply may be older. */
  let liveRows: ChatSessionRow[] = []

  async function fetchPage(page: number, limit: number) {
    for (;;) {
      liveRows = []
      const readCountBefore = noticeCountRefresher.getMutationGeneration() // how often the user has read something
      const reply = await serviceList({ page, limit })
      // If a conversation was read during the request, the unread counts in the reply are outdated. Loads again.
      if (readCountBefore === noticeCountRefresher.getMutationGeneration()) return reply.data
    }
  }

  /** Leaves out groups that were deleted on this phone and have no newer message. */
  const readRows = (list: readonly ConversationRecord[]) => list
    .filter(item => shouldAcceptGroupChatListItem({ item }))
    .map(item => readConversation(item, store.uid))

  async function load(page: number) {
    const isCurrent = guard.start()
    isLoading = true
    try {
      // Page 1 reloads all loaded pages: a conversation further down may have been read on another device, or changed
      // while the socket was disconnected.
      const pageCount = page === 1 ? Math.max(1, Math.ceil(state.loadedCount / PAGE_SIZE)) : 1
      const limit = pageCount * PAGE_SIZE
      const { list, count } = await fetchPage(page, limit)
      if (!isCurrent()) return // `reset` has set `isLoading` to false
      const startsOver = !state.loadedCount // the first load, or pull-to-refresh
      const firstIndex = (page - 1) * PAGE_SIZE
      // Not compared with `limit`: a server may shorten a request for several pages.
      const isLastPage = list.length < PAGE_SIZE || (count > 0 && firstIndex + list.length >= count)
      const loadedRows = readRows(list)
      if (page === 1) {
        storedFirstPage.set(list.slice(0, PAGE_SIZE))
        mergeFirstPage(rows.value, loadedRows, isLastPage || startsOver) // then the rows of later pages go as well
      } else {
        mergeRows(rows.value, loadedRows)
      }
      mergeRows(rows.value, liveRows)
      // A reload of all loaded pages that doesn't reach the end of the list changes neither value.
      if (page > 1 || isLastPage || startsOver) Object.assign(state, { loadedCount: firstIndex + list.length, finished: isLastPage })
      state.problem = undefined
    } catch (error) {
      const problem = await toProblem(error)
      if (store.token && !isCurrent()) return // a newer login has its own requests; after a logout, the failure is shown
      if (page === 1 && rows.value.length) toast(problem.text || '网络不可用，请检查后重试')
      if (page > 1 || !state.loadedCount) state.problem = problem
    }
    isLoading = false
  }

  /** Runs a load after the ones before it, unless the login has changed by then. */
  function enqueue(kind: keyof typeof queuedLoads, run: () => Promise<void> | void) {
    if (queuedLoads[kind]) return queuedLoads[kind]
    const loginIdAtCall = loginId
    queue = queue.then(() => {
      if (loginIdAtCall !== loginId) return
      queuedLoads[kind] = undefined
      return run()
    })
    queuedLoads[kind] = queue
    return queue
  }

  /** Reloads the list. Calls during a request share one further request. */
  const refresh = () => enqueue('refresh', () => load(1))

  /** For pull-to-refresh: reloads the first page. The others load again when the user scrolls to them. */
  function reloadFirstPage() {
    state.loadedCount = 0
    return refresh()
  }

  const loadMore = () => enqueue('more', () => {
    if (!state.finished && !state.problem) return load(Math.floor(state.loadedCount / PAGE_SIZE) + 1)
  })

  function retry() {
    state.problem = undefined
    return loadMore()
  }

  function removeRows(shouldRemove: (row: ChatSessionRow) => boolean) {
    const remainingRows = rows.value.filter(row => !shouldRemove(row))
    state.loadedCount = Math.max(0, state.loadedCount - rows.value.length + remainingRows.length)
    rows.value = remainingRows
    liveRows = liveRows.filter(row => !shouldRemove(row))
  }

  function reset() {
    guard.cancel()
    loginId = Symbol('login')
    queue = Promise.resolve()
    queuedLoads.refresh = queuedLoads.more = undefined
    isLoading = false
    Object.assign(state, { loadedCount: 0, finished: false, problem: undefined })
    rows.value = []
  }
  watch(() => store.token, reset, { flush: 'sync' })
  watch(() => store.uid, (uid) => {
    reset()
    // The stored rows wait for the user id, because a new token alone may belong to another user.
    if (uid && store.token) rows.value = readRows(parseStoredConversations({ list: storedFirstPage.get() }))
  }, { flush: 'sync', immediate: true })
  onScopeDispose(onNetworkChange((online) => { if (online && state.problem?.kind === 'offline') void refresh() }))

  return {
    rows,
    state,
    refresh,
    reloadFirstPage,
    loadMore,
    retry,

    /** Applies a conversation from the socket. If it may be older than the row, the list is reloaded instead. */
    applyUpdate({ item }: ConversationUpdate) {
      if (!item) return
      const newRow = readConversation(item, store.uid)
      const row = rows.value.find(({ sessionKey }) => sessionKey === newRow.sessionKey)
      if (row && mayBeOlder(newRow, row)) return void refresh()
      if (isLoading) liveRows.push(newRow)
      mergeRows(rows.value, [newRow])
    },

    removeRows,

    /** Removes a deleted group. It stays if its last message (`lastLogId`) is newer than the deletion. */
    removeGroup(deletion: Partial<ConversationRemoval>) {
      const { groupId, deletedLastLogId } = rememberGroupChatListDelete(deletion) ?? {}
      if (!groupId) return
      const row = rows.value.find(belongsToGroup(groupId))
      if (row && row.lastLogId > deletedLastLogId!) clearGroupChatListDelete(groupId)
      else removeRows(belongsToGroup(groupId))
    },
  }
}

export type Conversations = ReturnType<typeof useConversations>
