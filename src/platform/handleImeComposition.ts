import { finishTyping } from './keyboard'
import { expandFigure } from './typedFigure'

/**
 * Handles input methods for all screens. Chinese is typed as letters, which an input method keeps until the user chooses a word.
 * - Its keys don't reach the app: Enter confirms the letters and sends nothing, Escape drops them and closes nothing.
 * - `v-model` includes the letters; searches and numbers wait until the input is complete.
 * - A tap elsewhere completes the input first, so that it can't end up in a field that was just sent and emptied.
 * - In a field for numbers, ５００。５ becomes 500.5 and 2.35万 becomes 23500.
 * - In a search field, ＲＴＸ４０９０ becomes RTX4090.
 */
export function handleImeComposition() {
  let composing: Element | undefined

  // Safari ends the composition before it reports the key that ended it.
  listen('keydown', (event) => { if (event.isComposing || event.keyCode === 229) event.stopPropagation() })

  listen('compositionstart', (event) => {
    const field = event.target as Element
    if (!field.matches('input, textarea')) return
    composing = field
    if (!field.matches('[type=search]')) event.stopPropagation() // otherwise `v-model` would ignore the input until the composition ends
  })
  listen('compositionend', ({ target }) => {
    composing = undefined
    if (isForFigures(target!)) target!.dispatchEvent(new Event('input', { bubbles: true }))
  })
  listen('click', ({ target }) => { if (composing === document.activeElement && target !== composing) finishTyping() })

  listen('input', (event) => {
    const field = event.target as HTMLInputElement
    const { isComposing } = event as InputEvent
    if (isForFigures(field)) {
      if (isComposing) event.stopPropagation()
      else rewrite(field, expandFigure)
    } else if (field.type === 'search' && !isComposing) {
      rewrite(field, toHalfWidth)
    }
  })
}

const listen = <Name extends keyof WindowEventMap>(name: Name, listener: (event: WindowEventMap[Name]) => void) => window.addEventListener(name, listener, { capture: true })

const isForFigures = (field: EventTarget) => ['decimal', 'numeric'].includes((field as HTMLElement).inputMode)

/** Converts letters, digits and spaces only, because Chinese punctuation belongs to the text. */
export const toHalfWidth = (typed: string) => typed.replace(/[０-９Ａ-Ｚａ-ｚ\u3000]/g, letter => letter.normalize('NFKC'))

/** Replaces the field's text. The caret stays behind the typed character. */
function rewrite(field: HTMLInputElement, change: (typed: string) => string) {
  const plain = change(field.value)
  if (plain === field.value) return
  const caret = field.selectionStart! - field.value.length + plain.length
  field.value = plain
  field.setSelectionRange(caret, caret)
}
