import { markRaw, reactive, shallowReactive, watch } from 'vue'
import type { Component } from 'vue'
import { topPage } from './pages'
import type { Page } from './pages'
import { abortOnUserSwitch } from './userSwitch'

/**
 * Milliseconds, for `showSuccess` and for toasts. Longer toasts get `READING_TIME` for each character. Those that need
 * more than the maximum become dialogs.
 */
const TOAST_DURATION = 2000
const MAX_TOAST_DURATION = 6000
const READING_TIME = 140

/** How long a text has to stay, in milliseconds. */
export const getReadingTime = (text: string) => Math.max(TOAST_DURATION, text.length * READING_TIME)

type ToastIcon = 'success' | 'fail' | 'none'

/**
 * The page that a dialog belongs to. Get it before a wait, because the user may open another page meanwhile. `null`: it
 * belongs to none.
 */
type OwnerPage = Page | null

export type ModalOptions = {
  /** Default: the top page. A dialog without a choice (`showCancel: false`) belongs to no page. */
  page?: OwnerPage
  title?: string
  content?: string
  /** A part of the content that opens something to read first. */
  link?: { text: string; open: () => unknown }
  cancelText?: string
  /** For actions that can't be undone: the confirm button is red. */
  danger?: boolean
  /** Adds a text field. The answer has its text. */
  editable?: { value?: string; placeholder?: string; maxlength?: number }
} &
  /** The confirm button names the action, such as 删除. Only a dialog without a choice can leave the text out. */
  ({ confirmText: string; showCancel?: boolean } | { confirmText?: undefined; showCancel: false })

interface ModalAnswer {
  confirm: boolean
  text: string
}

interface PendingDialog<Options, Answer> {
  id: number
  options: Options
  answer: (answer: Answer) => void
}

interface LoadingTask {
  id: number
  title: string
  icon?: Component
  isOnTopPage: () => boolean
  /** The user has dismissed the cover, and the work continues without it. */
  dismissed: boolean
}

/** Toasts and loading covers, drawn over the pages by `ui/FeedbackLayer.vue`. */
export const feedback = reactive({
  toast: undefined as { id: number; title: string; icon: ToastIcon } | undefined,
  /** All running tasks, with or without a visible cover. */
  loading: [] as LoadingTask[],
  /** A success message in the place of a loading cover. */
  successText: undefined as string | undefined,
})
export const modals = shallowReactive<PendingDialog<ModalOptions, ModalAnswer>[]>([])
export const actionSheets = shallowReactive<PendingDialog<string[], number | undefined>[]>([])

let lastId = 0
let toastTimer: ReturnType<typeof setTimeout> | undefined
let successTimer: ReturnType<typeof setTimeout> | undefined

/**
 * Shows a short text for two seconds, or longer if it needs more time to read. Replaces the previous toast. Nothing
 * else removes it, unless the user has tapped meanwhile. A text that is too long for a toast, such as some of the
 * server's reasons, stays in a dialog until the user closes it.
 */
export function toast(title: string, icon: ToastIcon = 'none') {
  if (!title) return
  const duration = getReadingTime(title)
  if (duration > MAX_TOAST_DURATION) return showNotice(title)
  clearTimeout(toastTimer)
  feedback.toast = { id: ++lastId, title, icon }
  toastTimer = setTimeout(() => {
    feedback.toast = undefined
  }, duration)
}

function showNotice(content: string) {
  // Several requests can fail for the same reason.
  const isOpen = modals.some(({ options }) => options.content === content)
  if (!isOpen) void showModal({ content, showCancel: false })
}

/**
 * Asks the user, and resolves with the answer. Questions are shown one after another. Closing one means no, and so does
 * leaving its page in any way. If the page was already left, this resolves at once.
 *
 *   const page = topPage()
 *   const { price } = await getPrice()
 *   if ((await showModal({ content: `价格已变为¥${price}，还要继续吗？`, confirmText: '继续', page })).confirm) …
 */
export const showModal = (options: ModalOptions) =>
  openDialog(modals, options, options.showCancel === false ? null : options.page, { confirm: false, text: '' })

/** Resolves with the index of the chosen item, or with nothing when the sheet was closed or its page left. */
export const showActionSheet = (items: string[], page?: OwnerPage) => openDialog(actionSheets, items, page, undefined)

function openDialog<Options, Answer>(
  queue: PendingDialog<Options, Answer>[],
  options: Options,
  page: OwnerPage = topPage() ?? null,
  cancelled: Answer,
) {
  if (page && page !== topPage()) return Promise.resolve(cancelled)
  const id = ++lastId
  let stopWatching = () => {}
  function close() {
    stopWatching()
    const index = queue.findIndex(dialog => dialog.id === id)
    if (index >= 0) queue.splice(index, 1)
  }
  return abortOnUserSwitch(
    new Promise<Answer>(resolve => {
      const answer = (result: Answer) => {
        close()
        resolve(result)
      }
      queue.push({ id, options, answer })
      if (page) stopWatching = watch(topPage, () => answer(cancelled), { flush: 'sync' })
    }),
  ).finally(close)
}

/**
 * Covers the page until the returned function is called. The user can dismiss the cover with Back. The work then
 * continues, and only reports its result, wherever the user is by then. With an icon, the cover is larger, for
 * important work.
 */
export function showLoading(title = '加载中…', page: OwnerPage = topPage() ?? null, icon?: Component) {
  const task = {
    id: ++lastId,
    title,
    icon: icon && markRaw(icon),
    isOnTopPage: () => !page || page === topPage(),
    dismissed: false,
  }
  feedback.loading.push(task)
  return () => {
    feedback.loading = feedback.loading.filter(({ id }) => id !== task.id)
  }
}

/** Whether a question is open. Loading covers are hidden meanwhile, because the work is waiting for the user. */
export const isDialogOpen = () => modals.length + actionSheets.length > 0

/** The loading cover of the top page. */
export const getVisibleLoading = () =>
  isDialogOpen() ? undefined : feedback.loading.findLast(({ dismissed, isOnTopPage }) => !dismissed && isOnTopPage())

/** Covers the page while the work runs. */
export function withLoading<Result>(title: string, work: Promise<Result>, page?: OwnerPage) {
  const hideLoading = showLoading(title, page)
  return work.finally(hideLoading)
}

/**
 * Shows a success message in the place of a cover with an icon. Taps go through it, and another page may open below.
 */
export function showSuccess(text: string) {
  clearTimeout(successTimer)
  feedback.successText = text
  successTimer = setTimeout(() => {
    feedback.successText = undefined
  }, TOAST_DURATION)
}
