import { readRichText } from '@/ui/richText'
import type { RichNode } from '@/ui/richText'
import { isUploadPlaceholder } from './uploadPlaceholder'

/**
 * A part of a product's description. `other` is HTML that this editor can't edit, such as a table from the merchants'
 * website. It stays unchanged.
 */
export type Part = { key: number } & (
  | { kind: 'text', text: string }
  | { kind: 'picture', src: string }
  | { kind: 'other', html: string }
)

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

/** Splits the HTML of a description into parts. `baseUrl` is only for checking URLs without a host: the parts keep them as they are. */
export function readDescription(html: string, { baseUrl }: { baseUrl: string }): Part[] {
  const { body } = new DOMParser().parseFromString(html, 'text/html')
  const parts: Part[] = []
  let key = 0
  for (const node of body.childNodes) {
    if (node.nodeType === Node.COMMENT_NODE) continue // such as those of an office program, from which the text was pasted
    const pictureUrl = (node as Partial<Element>).querySelector?.('img')?.getAttribute('src') ?? '' // text nodes have no `querySelector`
    if (isUploadPlaceholder(pictureUrl)) { // `readRichText` would remove it as an unsafe URL
      parts.push({ key: ++key, kind: 'picture', src: pictureUrl })
      continue
    }
    const source = node instanceof Element ? node.outerHTML : escapeHtml(node.nodeValue ?? '')
    const richNodes = readRichText(source, baseUrl)
    const [richNode] = richNodes
    if (richNode === undefined) continue
    const isSingle = richNodes.length === 1
    const text = isSingle ? getPlainText(richNode)?.trim() : undefined
    if (text === '') continue
    const previousPart = parts.at(-1)
    if (text !== undefined && previousPart?.kind === 'text') previousPart.text += `\n${text}`
    else if (text !== undefined) parts.push({ key: ++key, kind: 'text', text })
    else if (isSingle && isPicture(richNode)) {
      const picture = (node as Element).querySelector('img') ?? node as Element
      parts.push({ key: ++key, kind: 'picture', src: picture.getAttribute('src')! })
    } else parts.push({ key: ++key, kind: 'other', html: source })
  }
  return parts
}

/** The HTML of a description. */
export const writeDescription = (parts: readonly Part[]) => parts.map((part) => {
  if (part.kind === 'other') return part.html
  if (part.kind === 'picture') return `<p><img src="${escapeHtml(part.src)}" alt=""></p>`
  return part.text.split('\n').filter(line => line.trim()).map(line => `<p>${escapeHtml(line.trim())}</p>`).join('')
}).join('')
