import { readRichText } from '@/ui/richText'
import type { RichNode } from '@/ui/richText'
import { isUploadPlaceholder } from './uploadPlaceholder'

/**
 * A part of a product's description. `other` is HTML that this editor can't edit, such as a table from the merchants'
 * website. It stays unchanged.
 */
export type Part = { key: number } & PartContent
type PartContent = { kind: 'text'; text: string } | { kind: 'picture'; src: string } | { kind: 'other'; html: string }

const entities: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' }
const escapeHtml = (text: string) => text.replace(/[&<>"]/g, sign => entities[sign]!)

/** The text of a node; undefined if it contains formatting that a text field would lose. */
function getPlainText(node: RichNode): string | undefined {
  if (typeof node === 'string') return node
  if (node.tag === 'br') return '\n'
  if (!['p', 'div', 'span'].includes(node.tag) || Object.keys(node.attributes).length) return undefined
  const parts = node.children.map(getPlainText)
  return parts.includes(undefined) ? undefined : parts.join('')
}

/** Whether it is a picture, also within a paragraph of its own. */
function isPicture(node: RichNode): boolean {
  if (typeof node === 'string') return false
  const children = node.children.filter(child => typeof child !== 'string' || child.trim())
  return node.tag === 'img' || (node.tag === 'p' && children.length === 1 && isPicture(children[0]!))
}

/** Undefined for an element that shows nothing, such as a blank line. */
function readElement(element: Element, baseUrl: string): PartContent | undefined {
  const images = element.matches('img') ? [element] : [...element.querySelectorAll('img')]
  const pictureUrl = images[0]?.getAttribute('src') ?? ''
  const picture = { kind: 'picture', src: pictureUrl } as const
  if (isUploadPlaceholder(pictureUrl)) return picture // `readRichText` would remove it as an unsafe URL

  const [node, ...otherNodes] = readRichText(element.outerHTML, baseUrl)
  if (node === undefined) return undefined
  const other = { kind: 'other', html: element.outerHTML } as const
  if (otherNodes.length) return other
  const text = getPlainText(node)
  if (text !== undefined) return toText(text)
  // `node` lacks images without a safe URL, so the element can contain more of them.
  return isPicture(node) && images.length === 1 ? picture : other
}

/** Undefined for a blank text. */
const toText = (text: string): PartContent | undefined =>
  text.trim() ? { kind: 'text', text: text.trim() } : undefined

/**
 * Splits the HTML of a description into parts. Neighbouring texts become one part. `baseUrl` is only for checking URLs
 * without a host: the parts keep them as they are.
 */
export function readDescription(html: string, { baseUrl }: { baseUrl: string }): Part[] {
  const { body } = new DOMParser().parseFromString(html, 'text/html')
  const parts: Part[] = []
  for (const node of body.childNodes) {
    // Text that was pasted from an office program contains comments.
    if (node.nodeType === Node.COMMENT_NODE) continue
    const content = node instanceof Element ? readElement(node, baseUrl) : toText(node.nodeValue ?? '')
    if (!content) continue
    const previousPart = parts.at(-1)
    if (content.kind === 'text' && previousPart?.kind === 'text') previousPart.text += `\n${content.text}`
    else parts.push({ key: parts.length + 1, ...content })
  }
  return parts
}

/** The HTML of a description. */
export const writeDescription = (parts: readonly Part[]) =>
  parts
    .map(part => {
      if (part.kind === 'other') return part.html
      if (part.kind === 'picture') return `<p><img src="${escapeHtml(part.src)}" alt=""></p>`
      return part.text
        .split('\n')
        .filter(line => line.trim())
        .map(line => `<p>${escapeHtml(line.trim())}</p>`)
        .join('')
    })
    .join('')
