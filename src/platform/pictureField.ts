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
  /** What it stands for, where its texts don't say it. */
  id?: string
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

function describe(image: HTMLImageElement, { code, alt, src, id }: FieldPicture) {
  if (!image.src) image.src = src
  image.alt = alt
  image.dataset.code = code
  if (id !== undefined) image.dataset.id = id
  return image
}

/** Which of the pictures with an id are there, each once. */
export const idsInField = (field: HTMLElement) =>
  [...new Set(Array.from(field.querySelectorAll<HTMLElement>('img[data-id]'), image => image.dataset.id!))]

export function removeFromField(field: HTMLElement, isUnwanted: (id: string) => boolean) {
  for (const image of field.querySelectorAll<HTMLElement>('img[data-id]')) if (isUnwanted(image.dataset.id!)) image.remove()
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

/** Calls `moved` whenever the caret has moved inside the field, also by typing. Answers how to stop. */
export function whenCaretMoves(field: HTMLElement, moved: () => void) {
  const look = () => { if (field.contains(document.getSelection()!.focusNode)) moved() }
  document.addEventListener('selectionchange', look)
  return () => document.removeEventListener('selectionchange', look)
}

/** The words between the last blank or picture and the caret; empty when the caret is elsewhere. */
export function wordBeforeCaret(field: HTMLElement) {
  if (!field.textContent) return '' // to be asked for the selection, the page would be laid out
  const { focusNode, focusOffset, isCollapsed } = document.getSelection()!
  if (!isCollapsed || focusNode?.nodeName !== '#text' || !field.contains(focusNode)) return ''
  return /\S*$/.exec(focusNode.nodeValue!.slice(0, focusOffset))![0]
}

/** Selects so many characters before the caret, as far as they stand in one word; what is put in next takes their place. */
export function selectBeforeCaret(length: number) {
  const selection = document.getSelection()!
  const { focusNode, focusOffset } = selection
  if (focusNode?.nodeName === '#text') selection.setBaseAndExtent(focusNode, Math.max(0, focusOffset - length), focusNode, focusOffset)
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

/** Words as a picture that looks like the field's own text, so that the caret can't get between them. */
export function drawWords(words: string, colour: string, field: HTMLElement) {
  const probe = field.parentElement!.appendChild(document.createElement('i'))
  probe.style.cssText = `position: absolute; font: inherit; white-space: pre; color: ${colour}`
  probe.textContent = words
  const { color, fontFamily } = getComputedStyle(probe) // a picture can't read the page's own values
  const { fontSize } = getComputedStyle(field)
  probe.style.fontSize = fontSize
  const { width } = probe.getBoundingClientRect()
  probe.remove()

  const height = Number.parseFloat(fontSize) * 1.3
  const picture = document.createElementNS('http://www.w3.org/2000/svg', 'svg')
  const text = picture.appendChild(document.createElementNS(picture.namespaceURI!, 'text'))
  text.textContent = words
  const set = (element: Element, values: object) => Object.entries(values).forEach(([name, value]) => element.setAttribute(name, String(value)))
  set(picture, { width, height })
  set(text, { y: height * 0.78, fill: color, 'font-size': fontSize, 'font-family': fontFamily, 'xml:space': 'preserve' })
  return `data:image/svg+xml,${encodeURIComponent(new XMLSerializer().serializeToString(picture))}`
}
