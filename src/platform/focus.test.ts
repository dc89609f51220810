// @vitest-environment happy-dom
import { beforeAll, expect, test, vi } from 'vitest'
import { startFocusManagement, trapFocus } from './focus'

// With no top page, restoring the focus has no page scroller to fall back on.
vi.mock('./pages', () => ({ topPage: () => undefined }))

beforeAll(() => {
  // happy-dom has neither of these.
  Object.defineProperties(HTMLElement.prototype, {
    offsetParent: {
      get(this: HTMLElement) {
        // Key handling skips elements whose `offsetParent` is null, so this keeps the hidden
        // button out of the order.
        return this.hidden ? null : document.body
      },
    },
    ariaChecked: {
      get(this: HTMLElement) {
        // Arrow keys click a radio button unless this is 'true'. Without it, the chosen B would
        // give "B!".
        return this.getAttribute('aria-checked')
      },
    },
  })
  // Once for all cases: a second keydown listener on the document would move the focus twice for
  // each key.
  startFocusManagement()
})

const buttons = `
  <button>A</button>
  <button disabled></button><button hidden></button><button tabindex="-1"></button>
  <button>B</button>
  <button>C</button>
`
const tabs = `<div role="tablist"><textarea>text</textarea>${buttons}</div>`
/**
 * Arrow keys count only the two radio buttons, not the link: right from B is (1 + 1) % 2 = 0, so
 * A.
 */
const radioGroup = `
  <div role="radiogroup">
    <button role="radio">A</button><button role="radio" aria-checked="true">B</button><a href="/">?</a>
  </div>
`
const inLayer = (role: string) =>
  `<div><section role="${role}" tabindex="-1">${buttons}</section></div><button>below</button>`

/** Returns the text of the element that the key focuses, with ! if it clicks it. "-": the browser handles the key. */
function press(shortcut: string) {
  let click = ''
  document.body.onclick = () => {
    click = '!'
  }
  const key = shortcut.replace('Shift+', '')
  const event = new KeyboardEvent('keydown', { key, shiftKey: key !== shortcut, bubbles: true, cancelable: true })
  document.activeElement!.dispatchEvent(event)
  // A synthetic key never makes the browser move the focus, so after "-" the next key starts from
  // the same element.
  return event.defaultPrevented ? document.activeElement!.textContent + click : '-'
}

// Each case: the page, the text of the focused element, the keys, and what `press` returns for each.
test.each([
  ['a row of tabs', tabs, 'A', 'ArrowRight ArrowDown ArrowUp ArrowLeft Tab', 'B C B A -'],
  ['a text field beside tabs', tabs, 'text', 'ArrowRight', '-'],
  ['buttons without a group', buttons, 'A', 'ArrowRight Tab', '- -'],
  ['a radio group', radioGroup, 'B', 'ArrowRight ArrowLeft', 'A! B'],
  ['a menu that has just opened', inLayer('menu'), '', 'ArrowUp ArrowDown', 'C A'],
  ['a sheet that has just opened', inLayer('dialog'), '', 'ArrowDown Tab Tab', '- A -'],
  ['a sheet, from its end', inLayer('dialog'), 'C', 'Tab Shift+Tab Shift+Tab', 'A C -'],
  ['a sheet, from the page below', inLayer('dialog'), 'below', 'Shift+Tab', 'C'],
  ['a sheet on a covered page', `<main inert>${inLayer('dialog')}</main>`, 'below', 'Tab', '-'],
])('keys in %s', (_, html, focusedText, keys, expected) => {
  document.body.innerHTML = html
  const panel = document.querySelector<HTMLElement>('section')
  // This focuses the panel itself, where cases with an empty text begin.
  const release = panel && trapFocus(panel)
  const fields = [...document.querySelectorAll<HTMLElement>('button, textarea')]
  if (focusedText) fields.find(field => field.textContent === focusedText)!.focus()
  expect(keys.split(' ').map(press).join(' ')).toBe(expected)
  // A sheet left open here would still catch Tab in the case of the covered page.
  release?.()
})
