import { finishTyping } from './keyboard'
import { expandTypedNumber } from './typedNumber'

/**
 * Handles input methods for all screens. Chinese is typed as letters, which an input method keeps until the user chooses a word.
 * - Its keys don't reach the app: Enter confirms the letters and sends nothing, Escape drops them and closes nothing.
 * - `v-model` includes the letters; searches and numbers wait until the input is complete.
 * - A tap elsewhere completes the input first, so that it can't end up in a field that was just sent and emptied.
 * - In a field for numbers, ５００。５ becomes 500.5 and 2.35万 becomes 23500.
 * - In a search field, ＲＴＸ４０９０ becomes RTX4090.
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
    // The listener for `input` has stopped a number field's events during the composition.
    if (isNumberField(target!)) target!.dispatchEvent(new Event('input', { bubbles: true }))
  })
  listen('click', ({ target }) => { if (composingField === document.activeElement && target !== composingField) finishTyping() })

  listen('input', (event) => {
    const field = event.target as HTMLInputElement
    const { isComposing } = event as InputEvent
    if (isNumberField(field)) {
      if (isComposing) event.stopPropagation()
      else replaceText(field, expandTypedNumber)
    } else if (field.type === 'search' && !isComposing) {
      replaceText(field, toHalfWidth)
    }
  })
}

const listen = <Name extends keyof WindowEventMap>(name: Name, listener: (event: WindowEventMap[Name]) => void) => window.addEventListener(name, listener, { capture: true })

const isNumberField = (field: EventTarget) => ['decimal', 'numeric'].includes((field as HTMLElement).inputMode)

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
