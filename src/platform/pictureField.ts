/**
 * A text field with small pictures among the text. The element has `contenteditable="plaintext-only"`, so the browser
 * accepts only text, also when pasting or dropping.
 *
 * A picture has two texts. Its `code` is stored and sent, and its `alt` is shown where only text is possible.
 * Positions, such as the caret's, count the characters of `alt`.
 */
export interface FieldPicture {
  code: string
  alt: string
  src: string
  /** Identifies the picture, if its texts don't. */
  id?: string
}

export type FieldContent = (string | FieldPicture)[]

export function writeField(field: HTMLElement, content: FieldContent) {
  const last = content.at(-1)
  // A line break at the very end is invisible. Browsers add a second one, and `readField` removes it.
  field.replaceChildren(...createNodes(content), ...(typeof last === 'string' && last.endsWith('\n') ? ['\n'] : []))
}

/** Inserts content at the start of the field. Returns by how many characters the existing positions have moved. */
export function prependToField(field: HTMLElement, content: FieldContent) {
  field.prepend(...createNodes(content))
  return content.reduce((length, part) => length + (typeof part === 'string' ? part : part.alt).length, 0)
}

const createNodes = (content: FieldContent) =>
  content.map(part => (typeof part === 'string' ? part : setPicture(document.createElement('img'), part)))

/**
 * The text of the field, or of a `<div>` in it, with the `code` or the `alt` of its pictures. Leaves out the line break
 * that only makes the last line visible.
 */
export function readField(field: Node, pictureText: 'code' | 'alt') {
  const text = getInnerText(field, pictureText)
  // A `<div>` at the end has already lost its own line break in `getNodeText`.
  return field.lastChild?.nodeName === 'DIV' ? text : text.replace(/\n$/, '')
}

const getInnerText = (node: Node, pictureText: 'code' | 'alt') =>
  [...node.childNodes].map(child => getNodeText(child, pictureText)).join('')

/** Browsers write a line break as text, as `<br>`, or as a `<div>` around each line. */
function getNodeText(node: Node, pictureText: 'code' | 'alt'): string {
  switch (node.nodeName) {
    case '#text':
      return node.nodeValue!
    case 'BR':
      return '\n'
    case 'IMG':
      return (pictureText === 'code' ? (node as HTMLElement).dataset.code : (node as HTMLImageElement).alt) ?? ''
    case 'DIV':
      return (node.previousSibling ? '\n' : '') + readField(node, pictureText)
    default:
      return getInnerText(node, pictureText)
  }
}

/** Some keyboards insert several lines at once as block elements. */
export const hasBlockElements = (field: HTMLElement) => field.querySelector('div') !== null

function setPicture(image: HTMLImageElement, { code, alt, src, id }: FieldPicture) {
  if (!image.src) image.src = src // a picture that the browser has inserted has it already
  image.alt = alt
  image.dataset.code = code
  if (id !== undefined) image.dataset.id = id
  return image
}

/** The ids of the pictures in the field, without duplicates. */
export const getPictureIds = (field: HTMLElement) => [
  ...new Set(Array.from(field.querySelectorAll<HTMLElement>('img[data-id]'), image => image.dataset.id!)),
]

export function removePictures(field: HTMLElement, isUnwanted: (id: string) => boolean) {
  for (const image of field.querySelectorAll<HTMLElement>('img[data-id]'))
    if (isUnwanted(image.dataset.id!)) image.remove()
}

/** The caret's position, or nothing if it is elsewhere. */
export function getCaret(field: HTMLElement) {
  const { focusNode, focusOffset } = document.getSelection()!
  if (!field.contains(focusNode)) return undefined
  const before = document.createRange()
  before.selectNodeContents(field)
  before.setEnd(focusNode!, focusOffset)
  return getInnerText(before.cloneContents(), 'alt').length
}

/** A position within a picture's text moves behind the picture. */
export function setCaret(field: HTMLElement, position: number) {
  const selection = document.getSelection()!
  let remaining = position
  for (const [index, node] of field.childNodes.entries()) {
    if (remaining <= 0) return selection.collapse(field, index)
    const { length } = getNodeText(node, 'alt')
    if (remaining <= length && node.nodeName === '#text') return selection.collapse(node, remaining)
    remaining -= length
  }
  selection.collapse(field, field.childNodes.length)
}

/** Calls `listener` whenever the caret moves in the field, also by typing. Returns a function that stops this. */
export function whenCaretMoves(field: HTMLElement, listener: () => void) {
  const onSelectionChange = () => {
    if (field.contains(document.getSelection()!.focusNode)) listener()
  }
  document.addEventListener('selectionchange', onSelectionChange)
  return () => document.removeEventListener('selectionchange', onSelectionChange)
}

/**
 * The word that the user is typing: the text between the last blank or picture and the caret. Empty if the caret is
 * elsewhere.
 */
export function getWordBeforeCaret(field: HTMLElement) {
  if (!field.textContent) return '' // reading the selection would force a layout
  const { focusNode, focusOffset, isCollapsed } = document.getSelection()!
  if (!isCollapsed || focusNode?.nodeName !== '#text' || !field.contains(focusNode)) return ''
  return /\S*$/.exec(focusNode.nodeValue!.slice(0, focusOffset))![0]
}

/** Selects up to `length` characters before the caret, within one text node. The next insertion replaces them. */
export function selectBeforeCaret(length: number) {
  const selection = document.getSelection()!
  const { focusNode, focusOffset } = selection
  if (focusNode?.nodeName === '#text')
    selection.setBaseAndExtent(focusNode, Math.max(0, focusOffset - length), focusNode, focusOffset)
}

/** Inserts at the caret, so that the browser can undo it. */
export function insertIntoField(field: HTMLElement, part: string | FieldPicture) {
  if (typeof part === 'string') return void document.execCommand('insertText', false, part)
  field.contentEditable = 'true' // otherwise the browser would accept no picture
  document.execCommand('insertImage', false, part.src)
  field.contentEditable = 'plaintext-only'
  const newImage = field.querySelector<HTMLImageElement>('img:not([data-code])')!
  setPicture(newImage, part)
}

/** The clipboard's type for text with the codes of its pictures. Only fields of this app read it. */
const CODES_MIME_TYPE = 'application/x-text-with-codes'

/** For `copy` and `cut`. Other apps get plain text, fields of this app also the pictures. */
export function copyFromField(event: ClipboardEvent) {
  const selected = document.getSelection()!.getRangeAt(0).cloneContents()
  if (!selected.querySelector('img')) return
  event.preventDefault()
  event.clipboardData!.setData('text/plain', getInnerText(selected, 'alt'))
  event.clipboardData!.setData(CODES_MIME_TYPE, getInnerText(selected, 'code'))
  if (event.type === 'cut') document.execCommand('delete')
}

/** The pasted text with codes. Empty for plain text, which the browser pastes itself. */
export const readPastedCodes = (event: ClipboardEvent) => event.clipboardData!.getData(CODES_MIME_TYPE)

/** Draws text as a picture that looks like the field's own text, so that the caret can't get into it. */
export function drawTextPicture(text: string, cssColor: string, field: HTMLElement) {
  // The picture can't read the page's CSS variables or measure its text. A temporary element tells the colour, the font
  // and the width.
  const probe = field.parentElement!.appendChild(document.createElement('i'))
  probe.style.cssText = `position: absolute; font: inherit; white-space: pre; color: ${cssColor}`
  probe.textContent = text
  const { color, fontFamily } = getComputedStyle(probe)
  const { fontSize } = getComputedStyle(field) // can be larger than its parent's, which the probe has inherited
  probe.style.fontSize = fontSize
  const { width } = probe.getBoundingClientRect()
  probe.remove()

  const height = Number.parseFloat(fontSize) * 1.3 // of a line
  const svg = document.createElementNS('http://www.w3.org/2000/svg', 'svg')
  const textElement = svg.appendChild(document.createElementNS(svg.namespaceURI!, 'text'))
  textElement.textContent = text
  const setAttributes = (element: Element, values: object) =>
    Object.entries(values).forEach(([name, value]) => element.setAttribute(name, String(value)))
  setAttributes(svg, { width, height })
  // `y` is the position of the baseline.
  setAttributes(textElement, {
    y: height * 0.78,
    fill: color,
    'font-size': fontSize,
    'font-family': fontFamily,
    'xml:space': 'preserve',
  })
  return `data:image/svg+xml,${encodeURIComponent(new XMLSerializer().serializeToString(svg))}`
}
