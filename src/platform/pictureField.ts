/**
 * The inside of a text field in which small pictures stand among the words. The field is an element with
 * `contenteditable="plaintext-only"`: the browser lets nothing but text in, pasted or dropped.
 *
 * A picture has two texts: its `code` is what is stored and sent, its `alt` what stands where only words can be.
 * Places in the text, such as the caret's, count the characters of the latter.
 */
export interface FieldPicture {
  code: string
  alt: string
  src: string
}

export type FieldContent = (string | FieldPicture)[]

export function writeField(field: HTMLElement, content: FieldContent) {
  const last = content.at(-1)
  // A line break at the very end doesn't show; browsers put another one behind it, and so it is read.
  field.replaceChildren(...draw(content), ...typeof last === 'string' && last.endsWith('\n') ? ['\n'] : [])
}

/** Leaves alone what is there. Answers by how much its places have moved. */
export function prependToField(field: HTMLElement, content: FieldContent) {
  field.prepend(...draw(content))
  return content.reduce((length, part) => length + (typeof part === 'string' ? part : part.alt).length, 0)
}

const draw = (content: FieldContent) =>
  content.map(part => typeof part === 'string' ? part : describe(document.createElement('img'), part))

/** Its text, without the line break that only fills the last line. */
export function readField(field: Node, pictures: 'code' | 'alt') {
  const text = readInside(field, pictures)
  return field.lastChild?.nodeName === 'DIV' ? text : text.replace(/\n$/, '')
}

const readInside = (node: Node, pictures: 'code' | 'alt') => [...node.childNodes].map(child => read(child, pictures)).join('')

function read(node: Node, pictures: 'code' | 'alt'): string {
  switch (node.nodeName) {
    case '#text': return node.nodeValue!
    case 'BR': return '\n'
    case 'IMG': return (pictures === 'code' ? (node as HTMLElement).dataset.code : (node as HTMLImageElement).alt) ?? ''
    case 'DIV': return (node.previousSibling ? '\n' : '') + readField(node, pictures)
    default: return readInside(node, pictures)
  }
}

/** A keyboard that puts in several lines at once, as from its clipboard, leaves blocks behind. */
export const hasBlocks = (field: HTMLElement) => field.querySelector('div') !== null

function describe(image: HTMLImageElement, { code, alt, src }: FieldPicture) {
  if (!image.src) image.src = src
  image.alt = alt
  image.dataset.code = code
  return image
}

/** Nothing when the caret is elsewhere. */
export function getCaret(field: HTMLElement) {
  const { focusNode, focusOffset } = document.getSelection()!
  if (!field.contains(focusNode)) return undefined
  const before = document.createRange()
  before.selectNodeContents(field)
  before.setEnd(focusNode!, focusOffset)
  return readInside(before.cloneContents(), 'alt').length
}

/** A place inside a picture's text counts as the one behind the picture. */
export function setCaret(field: HTMLElement, place: number) {
  const selection = document.getSelection()!
  let left = place
  for (const [index, node] of field.childNodes.entries()) {
    if (left <= 0) return selection.collapse(field, index)
    const { length } = read(node, 'alt')
    if (left <= length && node.nodeName === '#text') return selection.collapse(node, left)
    left -= length
  }
  selection.collapse(field, field.childNodes.length)
}

/** Puts it where the caret is, in a way that the browser can undo. */
export function insertIntoField(field: HTMLElement, part: string | FieldPicture) {
  if (typeof part === 'string') return void document.execCommand('insertText', false, part)
  field.contentEditable = 'true'
  document.execCommand('insertImage', false, part.src)
  field.contentEditable = 'plaintext-only'
  describe(field.querySelector<HTMLImageElement>('img:not([data-code])')!, part)
}

const WITH_CODES = 'application/x-text-with-codes'

/** For `copy` and `cut`: other apps get words only, our own fields the pictures too. */
export function copyFromField(event: ClipboardEvent) {
  const selected = document.getSelection()!.getRangeAt(0).cloneContents()
  if (!selected.querySelector('img')) return
  event.preventDefault()
  event.clipboardData!.setData('text/plain', readInside(selected, 'alt'))
  event.clipboardData!.setData(WITH_CODES, readInside(selected, 'code'))
  if (event.type === 'cut') document.execCommand('delete')
}

/** Empty when it is plain text, which the browser pastes by itself. */
export const pastedWithCodes = (event: ClipboardEvent) => event.clipboardData!.getData(WITH_CODES)
