import { readRichText } from '@/ui/richText'
import type { RichNode } from '@/ui/richText'
import { isWaiting } from './waiting'

/** A part of a product's description. HTML from a computer that is neither plain text nor a picture stays unchanged. */
export type Part = { key: number } & (
  | { kind: 'text', text: string }
  | { kind: 'picture', src: string }
  | { kind: 'other', html: string }
)

const escaped: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' }
const escape = (text: string) => text.replace(/[&<>"]/g, sign => escaped[sign]!)

/** The text of a node; undefined if it contains formatting that a text field would lose. */
function plainText(node: RichNode): string | undefined {
  if (typeof node === 'string') return node
  if (node.tag === 'br') return '\n'
  if (!['p', 'div', 'span'].includes(node.tag) || Object.keys(node.attributes).length) return undefined
  const parts = node.children.map(plainText)
  return parts.includes(undefined) ? undefined : parts.join('')
}

function isPicture(node: RichNode): boolean {
  if (typeof node === 'string') return false
  const children = node.children.filter(child => typeof child !== 'string' || child.trim())
  return node.tag === 'img' || (node.tag === 'p' && children.length === 1 && isPicture(children[0]!))
}

export function readDescription(html: string, origin: string): Part[] {
  const { body } = new DOMParser().parseFromString(html, 'text/html')
  const parts: Part[] = []
  let key = 0
  for (const node of body.childNodes) {
    const address = (node as Partial<Element>).querySelector?.('img')?.getAttribute('src') ?? ''
    if (isWaiting(address)) {
      parts.push({ key: ++key, kind: 'picture', src: address })
      continue
    }
    const source = node.nodeType === 1 ? (node as Element).outerHTML : escape(node.nodeValue ?? '')
    const [read, ...more] = readRichText(source, origin)
    if (read === undefined) continue
    const text = more.length ? undefined : plainText(read)
    const picture = !more.length && isPicture(read) ? (node as Element).querySelector('img') ?? node as Element : undefined
    if (text !== undefined && !text.trim()) continue
    const last = parts.at(-1)
    if (text !== undefined && last?.kind === 'text') last.text += `\n${text.trim()}`
    else if (text !== undefined) parts.push({ key: ++key, kind: 'text', text: text.trim() })
    else if (picture) parts.push({ key: ++key, kind: 'picture', src: picture.getAttribute('src')! })
    else parts.push({ key: ++key, kind: 'other', html: source })
  }
  return parts
}

export const writeDescription = (parts: readonly Part[]) => parts.map((part) => {
  if (part.kind === 'other') return part.html
  if (part.kind === 'picture') return `<p><img src="${escape(part.src)}" alt=""></p>`
  return part.text.split('\n').filter(line => line.trim()).map(line => `<p>${escape(line.trim())}</p>`).join('')
}).join('')
