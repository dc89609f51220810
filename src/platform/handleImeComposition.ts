import { finishTyping } from './keyboard'
import { expandTypedNumber } from './typedNumber'

/**
 * Handles input methods for all screens. Chinese is typed as letters, which an input method keeps until the user chooses a word.
 * - Its keys don't reach the app: Enter confirms the letters and sends nothing, Escape drops them and closes nothing.
 * - `v-model` includes the letters; searches and numbers wait until the input is complete.
 * - A tap elsewhere completes the input first, so that it can't end up in a field that was just sent and emptied.
 * - In a field for numbers, ５００。５ becomes 500.5 and 2.35万 becomes 23500. A dot at the end is removed when the input is finished.
 * - In a search field, ＲＴＸ４０９０ becomes RTX4090.
 * - In a field for an e-mail address, a phone number or a code, he＠chuan。com becomes he@chuan.com, and spaces are dropped.
 */
export function handleImeComposition() {
  let composingField: Element | undefined

  // Safari ends the composition before it reports the key that ended it. That key has the code 229.
  listen('keydown', (event) => { if (event.isComposing || event.keyCode === 229) event.stopPropagation() })

  listen('compositionstart', (event) => {
    const field = event.target as Element
    if (!field.matches('input, textarea')) return
    composingField = field
    if (!field.matches('[type=search]')) event.stopPropagation() // otherwise `v-model` would ignore the input until the composition ends
  })
  listen('compositionend', ({ target }) => {
    composingField = undefined
    // The listener for `input` converts these fields only when the composition is complete.
    if (isNumberField(target!) || isCodeField(target!)) target!.dispatchEvent(new Event('input', { bubbles: true }))
  })
  listen('focusout', removeTrailingDot)
  listen('change', removeTrailingDot) // Enter sends the form without leaving the field
  listen('click', ({ target }) => { if (composingField === document.activeElement && target !== composingField) finishTyping() })

  listen('input', (event) => {
    const field = event.target as HTMLInputElement
    const { isComposing } = event as InputEvent
    if (isNumberField(field)) {
      if (isComposing) event.stopPropagation()
      else replaceText(field, expandTypedNumber)
    } else if (!isComposing) {
      if (isCodeField(field)) replaceText(field, normalizeCode)
      else if (field.type === 'search') replaceText(field, toHalfWidth)
    }
  })
}

const listen = <Name extends keyof WindowEventMap>(name: Name, listener: (event: WindowEventMap[Name]) => void) => window.addEventListener(name, listener, { capture: true })

/** While the user types, the dot stays, because they may go on to 12.5. */
function removeTrailingDot({ target }: Event) {
  const field = target as HTMLInputElement
  if (!isNumberField(field) || !/\d\.$/.test(field.value)) return
  field.value = field.value.slice(0, -1)
  field.dispatchEvent(new Event('input', { bubbles: true }))
}

const isNumberField = (field: EventTarget) => ['decimal', 'numeric'].includes((field as HTMLElement).inputMode)

/**
 * Fields in which neither spaces nor Chinese characters are valid, such as a tax number. The search for a phone number isn't one: it
 * explains that the number has to be complete.
 */
const isCodeField = (field: EventTarget) => (field as Element).matches(':is([inputmode=email], [inputmode=tel], [autocapitalize=characters]):not([type=search])')

/** Converts ９１３３　０１１０ to 91330110. */
const normalizeCode = (typed: string) => typed.normalize('NFKC').replaceAll('。', '.').replaceAll(/\s/g, '')

/** Converts ＲＴＸ　４０９０ to RTX 4090. Chinese punctuation stays, because it belongs to the text. */
export const toHalfWidth = (typed: string) => typed.replace(/[０-９Ａ-Ｚａ-ｚ\u3000]/g, letter => letter.normalize('NFKC'))

/** Replaces the field's text. The caret stays behind the typed character. */
function replaceText(field: HTMLInputElement, convert: (typed: string) => string) {
  const newText = convert(field.value)
  if (newText === field.value) return
  const caret = field.selectionStart! - field.value.length + newText.length
  field.value = newText
  field.setSelectionRange(caret, caret)
}
