import { markRaw, reactive, shallowReactive, watch } from 'vue'
import type { Component } from 'vue'
import { inSameHands } from './hands'
import { topPage } from './pages'
import type { Page } from './pages'

/** Every toast stays this long, whatever its caller would like; and so does a good end. */
const TOAST_DURATION = 2000

type ToastIcon = 'success' | 'fail' | 'none'

/** The page that it belongs to: what comes after a wait notes it when that begins, and `null` is for what the app says by itself. */
type Owner = Page | null

export type ModalOptions = {
  /** The one in front, unless told otherwise. A mere notice has none. */
  page?: Owner
  title?: string
  content?: string
  /** Words of the content that open something to read first. */
  link?: { text: string, open: () => unknown }
  cancelText?: string
  /** For what can't be undone: the confirming word is red. */
  danger?: boolean
  /** Shows a field to type in; its text comes with the answer. */
  editable?: { value?: string, placeholder?: string, maxlength?: number }
} & (
  /** The confirming word says what will happen, with its verb: 删除. A mere notice only wants to be read. */
  { confirmText: string, showCancel?: boolean } | { confirmText?: undefined, showCancel: false }
)

interface ModalAnswer {
  confirm: boolean
  text: string
}

interface Question<Options, Answer> {
  id: number
  options: Options
  answer: (answer: Answer) => void
}

interface Work {
  id: number
  title: string
  icon?: Component
  isInSight: () => boolean
  /** The person doesn't wait for it. */
  lifted: boolean
}

/** What lies over the pages right now; drawn by the app's frame. */
export const feedback = reactive({
  toast: undefined as { id: number, title: string, icon: ToastIcon } | undefined,
  /** What goes on, with its cover or without. */
  loading: [] as Work[],
  /** A good end, in the place where somebody has waited for it. */
  done: undefined as string | undefined,
})
export const modals = shallowReactive<Question<ModalOptions, ModalAnswer>[]>([])
export const actionSheets = shallowReactive<Question<string[], number | undefined>[]>([])

let lastId = 0
let toastEnds: ReturnType<typeof setTimeout> | undefined
let doneEnds: ReturnType<typeof setTimeout> | undefined

/** A short word that goes by itself. A newer one takes its place. */
export function toast(title: string, icon: ToastIcon = 'none') {
  if (!title) return
  clearTimeout(toastEnds)
  feedback.toast = { id: ++lastId, title, icon }
  toastEnds = setTimeout(() => { feedback.toast = undefined }, TOAST_DURATION)
}

/**
 * Asks, and waits for the answer. Questions stand in line; closing one means no. So does leaving its page, whichever way:
 * nobody answers on one page what was asked on another. A page that is left already answers at once.
 *
 *   const page = topPage()
 *   const { price } = await getPrice()
 *   if ((await showModal({ content: `价格已变为¥${price}，还要继续吗？`, confirmText: '继续', page })).confirm) …
 */
export const showModal = (options: ModalOptions) =>
  ask(modals, options, options.showCancel === false ? null : options.page, { confirm: false, text: '' })

/** Answers the place of the chosen item, or nothing when the sheet was closed or its page left. */
export const showActionSheet = (items: string[], page?: Owner) => ask(actionSheets, items, page, undefined)

function ask<Options, Answer>(line: Question<Options, Answer>[], options: Options, page: Owner = topPage() ?? null, no: Answer) {
  if (page && page !== topPage()) return Promise.resolve(no)
  feedback.toast = undefined // it would lie over the question
  const id = ++lastId
  let stopWatching = () => {}
  function close() {
    stopWatching()
    const place = line.findIndex(question => question.id === id)
    if (place >= 0) line.splice(place, 1)
  }
  return inSameHands(new Promise<Answer>((resolve) => {
    const answer = (chosen: Answer) => { close(); resolve(chosen) }
    line.push({ id, options, answer })
    if (page) stopWatching = watch(topPage, () => answer(no), { flush: 'sync' })
  })).finally(close)
}

/**
 * Covers its page until the returned function is called. Back lifts it sooner, and then the work goes on by itself: it says
 * how it has ended wherever the person is by then, and opens nothing there. With an icon it is a larger one, for what matters more.
 */
export function showLoading(title = '加载中…', page: Owner = topPage() ?? null, icon?: Component) {
  feedback.toast = undefined
  const work = { id: ++lastId, title, icon: icon && markRaw(icon), isInSight: () => !page || page === topPage(), lifted: false }
  feedback.loading.push(work)
  return () => { feedback.loading = feedback.loading.filter(({ id }) => id !== work.id) }
}

/** Work that asks something on its way waits for the answer: meanwhile nothing says that it goes on. */
export const isAsking = () => modals.length + actionSheets.length > 0

/** What covers the page in front. */
export const coverInSight = () =>
  isAsking() ? undefined : feedback.loading.findLast(({ lifted, isInSight }) => !lifted && isInSight())

/** Covers the page as long as the work runs. */
export const withLoading = <Answer>(title: string, work: Promise<Answer>, page?: Owner) => work.finally(showLoading(title, page))

/** After a cover with an icon: says in its place that it is done. Taps go through, and another page may open below it. */
export function showDone(text: string) {
  clearTimeout(doneEnds)
  feedback.done = text
  doneEnds = setTimeout(() => { feedback.done = undefined }, TOAST_DURATION)
}
