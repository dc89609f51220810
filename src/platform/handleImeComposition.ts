import { toast } from './feedback'
import { finishTyping } from './keyboard'
import { expandTypedNumber, normalizeDigits } from './typedNumber'

/**
 * Handles input methods for all screens. Chinese is typed as letters, which an input method keeps until the user
 * chooses a word.
 * - Its keys don't reach the app: Enter confirms the letters and sends nothing, Escape drops them and closes nothing.
 * - `v-model` includes the letters; searches and numbers wait until the input is complete.
 * - A tap elsewhere completes the input first, so that it can't end up in a field that was just sent and emptied.
 * - In a field for numbers, ５００。５ becomes 500.5. 1万6 becomes 16000 when the input is finished, because after 1万
 *   the user may type on.
 * - In a search field, ＲＴＸ４０９０ becomes RTX4090.
 * - In a field for an e-mail address, a phone number or a code, he＠chuan。com becomes he@chuan.com, and spaces are
 *   dropped.
 */
export function handleImeComposition() {
  let composingField: Element | undefined

  // Safari ends the composition before it reports the key that ended it. That key has the code 229.
  listen('keydown', event => {
    if (event.isComposing || event.keyCode === 229) event.stopPropagation()
  })

  listen('compositionstart', event => {
    const field = event.target as Element
    if (!field.matches('input, textarea')) return
    composingField = field
    // Otherwise `v-model` would ignore the input until the composition ends.
    if (!field.matches('[type=search]')) event.stopPropagation()
  })
  listen('compositionend', ({ target }) => {
    composingField = undefined
    // The listener for `input` converts these fields only when the composition is complete.
    if (isNumberField(target!) || isCodeField(target!)) target!.dispatchEvent(new Event('input', { bubbles: true }))
  })
  listen('click', ({ target }) => {
    const field = document.activeElement
    if (target === field) return
    if (composingField === field) finishTyping()
    if ((target as Element).closest('button, a')) finishNumber(field) // Safari leaves the focus in the field
  })
  listen('submit', () => finishNumber(document.activeElement)) // after Enter
  listen('blur', ({ target }) => {
    const isOtherAppOpen = target === document.activeElement // the user comes back to the field
    if (!isOtherAppOpen) finishNumber(target)
  })
  listen('paste', pasteNumber)

  listen('input', event => {
    const field = event.target as HTMLInputElement
    const { isComposing } = event as InputEvent
    if (isComposing) {
      if (isNumberField(field)) event.stopPropagation() // `v-model` gets only complete numbers
    } else if (isNumberField(field)) replaceText(field, normalizeDigits)
    else if (isCodeField(field)) replaceText(field, normalizeCode)
    else if (field.type === 'search') replaceText(field, toHalfWidth)
  })
}

const listen = <Name extends keyof WindowEventMap>(name: Name, listener: (event: WindowEventMap[Name]) => void) =>
  window.addEventListener(name, listener, { capture: true })

/** Writes the number in plain digits, and without a dot at its end. */
function finishNumber(target: EventTarget | null) {
  if (!isNumberField(target)) return
  const field = target as HTMLInputElement
  const number = expandTypedNumber(field.value).replace(/(?<=\d)\.$/, '')
  if (number === field.value) return
  field.value = number
  field.dispatchEvent(new Event('input', { bubbles: true }))
}

/**
 * Pastes ¥1,234,567.00 as 1234567. The browser would cut a text that is longer than the field allows, which makes it
 * another number.
 */
function pasteNumber(event: ClipboardEvent) {
  if (!isNumberField(event.target)) return
  const { value, maxLength, selectionStart, selectionEnd } = event.target as HTMLInputElement
  const text = event.clipboardData!.getData('text/plain').trim()
  const number = expandTypedNumber(text)
  const newLength = value.length - (selectionEnd! - selectionStart!) + number.length
  const isTooLong = maxLength >= 0 && newLength > maxLength
  if (number === text && !isTooLong) return // the browser pastes it
  event.preventDefault()
  if (isTooLong) toast('粘贴的内容过长，请直接输入')
  else document.execCommand('insertText', false, number)
}

const isNumberField = (field: EventTarget | null) =>
  ['decimal', 'numeric'].includes((field as HTMLElement | null)?.inputMode ?? '')

/**
 * Fields in which neither spaces nor Chinese characters are valid, such as a tax number. The search for a phone number
 * isn't one: it explains that the number has to be complete.
 */
const isCodeField = (field: EventTarget) =>
  (field as Element).matches(':is([inputmode=email], [inputmode=tel], [autocapitalize=characters]):not([type=search])')

/** Converts ９１３３　０１１０ to 91330110. */
const normalizeCode = (typed: string) => typed.normalize('NFKC').replaceAll('。', '.').replaceAll(/\s/g, '')

/** Converts ＲＴＸ　４０９０ to RTX 4090. Chinese punctuation stays, because it belongs to the text. */
export const toHalfWidth = (typed: string) =>
  typed.replace(/[０-９Ａ-Ｚａ-ｚ\u3000]/g, letter => letter.normalize('NFKC'))

/** Replaces the field's text. The caret stays behind the typed character. */
function replaceText(field: HTMLInputElement, convert: (typed: string) => string) {
  const newText = convert(field.value)
  if (newText === field.value) return
  const caret = field.selectionStart! - field.value.length + newText.length
  field.value = newText
  field.setSelectionRange(caret, caret)
}
