import { reactive, shallowReactive } from 'vue'
import { inSameHands } from './hands'

/** Every toast stays this long, whatever its caller would like. */
const TOAST_DURATION = 2000

type ToastIcon = 'success' | 'fail' | 'none'

export type ModalOptions = {
  title?: string
  content?: string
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

/** What lies over the pages right now; drawn by the app's frame. */
export const feedback = reactive({
  toast: undefined as { id: number, title: string, icon: ToastIcon } | undefined,
  loading: [] as { id: number, title: string }[],
})
export const modals = shallowReactive<Question<ModalOptions, ModalAnswer>[]>([])
export const actionSheets = shallowReactive<Question<string[], number | undefined>[]>([])

let lastId = 0
let toastEnds: ReturnType<typeof setTimeout> | undefined

/** A short word that goes by itself. A newer one takes its place. */
export function toast(title: string, icon: ToastIcon = 'none') {
  if (!title) return
  clearTimeout(toastEnds)
  feedback.toast = { id: ++lastId, title, icon }
  toastEnds = setTimeout(() => { feedback.toast = undefined }, TOAST_DURATION)
}

/** Asks, and waits for the answer. Questions stand in line; closing one means no. */
export const showModal = (options: ModalOptions) => ask(modals, options)

/** Answers the place of the chosen item, or nothing when the sheet was closed. */
export const showActionSheet = (items: string[]) => ask(actionSheets, items)

function ask<Options, Answer>(line: Question<Options, Answer>[], options: Options) {
  feedback.toast = undefined // it would lie over the question
  const id = ++lastId
  function close() {
    const place = line.findIndex(question => question.id === id)
    if (place >= 0) line.splice(place, 1)
  }
  return inSameHands(new Promise<Answer>((resolve) => {
    line.push({ id, options, answer(answer) { close(); resolve(answer) } })
  })).finally(close)
}

/** Covers the page until the returned function is called. */
export function showLoading(title = '加载中…') {
  feedback.toast = undefined
  const entry = { id: ++lastId, title }
  feedback.loading.push(entry)
  return () => { feedback.loading = feedback.loading.filter(({ id }) => id !== entry.id) }
}

/** Covers the page as long as the work runs. */
export const withLoading = <Answer>(title: string, work: Promise<Answer>) => work.finally(showLoading(title))
