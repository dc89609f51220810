import { finishTyping } from './keyboard'
import { expandFigure } from './typedFigure'

/**
 * Chinese is typed as letters, which an input method keeps until a word is chosen for them. No screen has to know:
 * - Its keys are its own. Enter, which confirms the letters, sends nothing, and Escape, which drops them, closes nothing.
 * - A screen knows what stands in its fields, letters included; searches and figures come when they are complete.
 * - A tap elsewhere ends it first, so that nothing comes into a field that was sent and emptied.
 * - In a field for figures, ５００。５ is 500.5 and 2.35万 is 23500.
 * - In a search field, ＲＴＸ４０９０ is RTX4090.
 */
export function letWordsBeComposed() {
  let composing: Element | undefined

  // Safari ends the composition before it reports the key that did.
  listen('keydown', (event) => { if (event.isComposing || event.keyCode === 229) event.stopPropagation() })

  listen('compositionstart', (event) => {
    const field = event.target as Element
    if (!field.matches('input, textarea')) return
    composing = field
    if (!field.matches('[type=search]')) event.stopPropagation() // from here on `v-model` would be deaf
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

const listen = <Name extends keyof WindowEventMap>(name: Name, act: (event: WindowEventMap[Name]) => void) => window.addEventListener(name, act, { capture: true })

const isForFigures = (field: EventTarget) => ['decimal', 'numeric'].includes((field as HTMLElement).inputMode)

/** Letters, digits and spaces only: Chinese punctuation belongs to the words around it. */
export const toHalfWidth = (typed: string) => typed.replace(/[０-９Ａ-Ｚａ-ｚ\u3000]/g, letter => letter.normalize('NFKC'))

/** The caret stays behind what was typed. */
function rewrite(field: HTMLInputElement, change: (typed: string) => string) {
  const plain = change(field.value)
  if (plain === field.value) return
  const caret = field.selectionStart! - field.value.length + plain.length
  field.value = plain
  field.setSelectionRange(caret, caret)
}
