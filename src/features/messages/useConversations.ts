import { reactive, ref, watch } from 'vue'
import { parseStoredConversations, serviceList } from '@/api/chats'
import type { ConversationPage, ConversationRecord, ConversationRemoval } from '@/api/chats'
import type { ConversationUpdate } from '@/api/frames'
import { belongsToGroup, markRowAsRead, readConversation } from '@/domain/messages/conversationRow'
import type { ChatSessionRow } from '@/domain/messages/conversationRow'
import { toast } from '@/platform/feedback'
import { EVICTABLE } from '@/platform/storage'
import {
  clearGroupChatListDelete,
  rememberGroupChatListDelete,
  shouldAcceptGroupChatListItem,
} from '@/realtime/groupDeletions'
import { noticeCountRefresher } from '@/realtime/noticeCounts'
import { canRetry, OFFLINE_TEXT, toProblem } from '@/screen/problem'
import type { Problem } from '@/screen/problem'
import { useReload } from '@/screen/useReload'
import { useStaleGuard } from '@/screen/useStaleGuard'
import { useAppStore } from '@/session/store'
import { userStorage } from '@/session/userStorage'
import { createLoadQueue } from './createLoadQueue'
import { mergeFirstPage, mergeRows } from './mergeRows'

const PAGE_SIZE = 10
/** For a tab with few conversations among many, and for the reload on a return. */
const MAX_PAGE_SIZE = 200

/** The latest first page, shown at app start until the server replies, also offline. */
const storedFirstPage = userStorage('messages_first_page', EVICTABLE)

/**
 * Whether an update may have arrived late or twice: its last message is older than the row's, or the same with more
 * unread messages. An older last message is also right after the newest one was deleted.
 */
function mayBeOlder(update: ChatSessionRow, row: ChatSessionRow) {
  if (!update.lastLogId) return false // a conversation without messages
  if (update.lastLogId === row.lastLogId) return update.unreadCount > row.unreadCount
  return update.lastLogId < row.lastLogId
}

/** The place of a page in the whole list, from the reply to a request for `limit` rows. */
function getPosition({ list, count }: ConversationPage, page: number, limit: number) {
  const firstIndex = (page - 1) * limit
  // Not compared with `limit`: a server may shorten a request for several pages.
  const isLast = list.length < PAGE_SIZE || (count > 0 && firstIndex + list.length >= count)
  return {
    isLast,
    /** The server sends fewer rows a page than requested. A few may be missing because they are unreadable. */
    isShortened: !isLast && list.length < 0.9 * limit,
    /** Number of rows on the server up to the end of this page. */
    endIndex: firstIndex + (isLast ? list.length : limit),
  }
}
type PagePosition = ReturnType<typeof getPosition>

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

  const queue = createLoadQueue<'refresh' | 'newest' | 'more'>()
  let isLoading = false
  /** Socket updates during a request. The request's reply may be older. */
  let liveRows: ChatSessionRow[] = []
  /** Rows were removed during a request. Its reply may still contain them. */
  let hasRemovedRows = false
  /** Lower than `MAX_PAGE_SIZE` if the server sends only shorter pages. */
  let maxPageSize = MAX_PAGE_SIZE

  /** Leaves out groups that were deleted on this phone and have no newer message. */
  const readRows = (list: readonly ConversationRecord[]) =>
    list.filter(item => shouldAcceptGroupChatListItem({ item })).map(item => readConversation(item, store.uid))

  /**
   * The user has read a conversation during the request, as after each return from a chat. The reply may still count it
   * as unread, but its row in the list is marked as read already. So the reply's rows are marked like those in the list.
   * Returns false if the list can't tell whether a row is still unread: then the reply is useless.
   */
  function correctUnreadCounts(loadedRows: ChatSessionRow[]) {
    const listedRows = new Map(rows.value.map(row => [row.sessionKey, row]))
    const unreadRows = [...loadedRows, ...liveRows].filter(({ unreadCount }) => unreadCount > 0)
    for (const row of unreadRows) if (listedRows.get(row.sessionKey)?.unreadCount === 0) markRowAsRead(row)
    const isInList = ({ sessionKey, lastLogId }: ChatSessionRow) => {
      const listedRow = listedRows.get(sessionKey)
      return listedRow !== undefined && lastLogId <= listedRow.lastLogId
    }
    return unreadRows.every(isInList) && !hasRemovedRows
  }

  async function load(page: number, { limit = PAGE_SIZE, silent = false } = {}): Promise<void> {
    const isCurrent = guard.start()
    isLoading = true
    liveRows = []
    hasRemovedRows = false
    const readCountBefore = noticeCountRefresher.getMutationGeneration() // how often the user has read something
    try {
      const reply = (await serviceList({ page, limit })).data
      if (!isCurrent()) return // `reset` has set `isLoading` to false
      const loadedRows = readRows(reply.list)
      const hasReadMeanwhile = readCountBefore !== noticeCountRefresher.getMutationGeneration()
      if (hasReadMeanwhile && !correctUnreadCounts(loadedRows)) return await load(page, { limit, silent })

      const position = getPosition(reply, page, limit)
      if (page > 1 && position.isShortened) {
        maxPageSize = reply.list.length // with shorter pages, this one began elsewhere
        return await loadNextPage(limit)
      }
      if (page === 1) storedFirstPage.set(reply.list.slice(0, PAGE_SIZE))
      showPage(page, loadedRows, position)
    } catch (error) {
      const problem = await toProblem(error)
      // A newer login has its own requests; after a logout, the failure is shown.
      if (store.token && !isCurrent()) return
      showFailure(problem, { page, silent })
    }
    isLoading = false
  }

  function showPage(page: number, loadedRows: readonly ChatSessionRow[], { isLast, endIndex }: PagePosition) {
    const startsOver = !state.loadedCount // the first load, or pull-to-refresh
    const replacesAll = isLast || startsOver // the rows of later pages go as well
    if (page === 1) mergeFirstPage(rows.value, loadedRows, replacesAll)
    else mergeRows(rows.value, loadedRows)
    mergeRows(rows.value, liveRows)
    // A reload of all loaded pages that doesn't reach the end of the list changes neither value.
    if (page > 1 || replacesAll) Object.assign(state, { loadedCount: endIndex, finished: isLast })
    state.problem = undefined
  }

  /** A failed reload needs only a toast, because the loaded rows stay. */
  function showFailure(problem: Problem, { page, silent }: { page: number; silent: boolean }) {
    if (page === 1 && rows.value.length && !silent) toast(problem.text || OFFLINE_TEXT)
    if (page > 1 || !state.loadedCount) state.problem = problem
  }

  function loadFirstRows(maxCount: number) {
    const pageCount = Math.ceil(Math.min(state.loadedCount, maxCount) / PAGE_SIZE)
    return load(1, { limit: Math.max(1, pageCount) * PAGE_SIZE })
  }

  /**
   * Reloads all loaded rows: a conversation further down may have been read on another device, or changed while the
   * socket was disconnected. Calls during a request share one further request.
   */
  const refresh = () => queue.enqueue('refresh', () => loadFirstRows(Infinity))

  /** For a return to the list: meanwhile the socket has reported most changes. */
  const refreshNewest = () =>
    state.loadedCount > MAX_PAGE_SIZE ? queue.enqueue('newest', () => loadFirstRows(MAX_PAGE_SIZE)) : refresh()

  /** For pull-to-refresh: reloads the first page. The others load again when the user scrolls to them. */
  function reloadFirstPage() {
    state.loadedCount = 0
    return refresh()
  }

  function loadNextPage(pageSize: number) {
    const limit = Math.max(PAGE_SIZE, Math.min(pageSize, maxPageSize))
    return load(Math.floor(state.loadedCount / limit) + 1, { limit })
  }

  /** `isSparse`: few of the rows are shown, so each page is as long as all before it. */
  const loadMore = ({ isSparse = false } = {}) =>
    queue.enqueue('more', () => {
      if (!state.finished && !state.problem) return loadNextPage(isSparse ? state.loadedCount : PAGE_SIZE)
    })

  function retry() {
    state.problem = undefined
    return loadMore()
  }

  function removeRows(shouldRemove: (row: ChatSessionRow) => boolean) {
    const remainingRows = rows.value.filter(row => !shouldRemove(row))
    state.loadedCount = Math.max(0, state.loadedCount - rows.value.length + remainingRows.length)
    rows.value = remainingRows
    hasRemovedRows = true
    liveRows = liveRows.filter(row => !shouldRemove(row))
  }

  function reset() {
    guard.cancel()
    queue.clear()
    isLoading = false
    Object.assign(state, { loadedCount: 0, finished: false, problem: undefined })
    rows.value = []
  }
  watch(() => store.token, reset, { flush: 'sync' })
  watch(
    () => store.uid,
    uid => {
      reset()
      // The stored rows wait for the user id, because a new token alone may belong to another user.
      if (uid && store.token) rows.value = readRows(parseStoredConversations({ list: storedFirstPage.get() }))
    },
    { flush: 'sync', immediate: true },
  )

  /** After a failure. Nobody has asked for this reload, so another failure shows no toast. */
  const reloadSilently = () => (state.loadedCount ? retry() : queue.enqueue('refresh', () => load(1, { silent: true })))
  useReload(reloadSilently, { hasFailed: () => canRetry(state.problem) })

  return {
    rows,
    state,
    refresh,
    refreshNewest,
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
