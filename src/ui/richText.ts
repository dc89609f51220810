/** A piece of formatted text that is safe to draw. */
export type RichNode = string | { tag: string; attributes: Record<string, string>; children: RichNode[] }

const allowedTags = new Set(
  `p div span br hr h1 h2 h3 h4 h5 h6 strong b em i u s del ins sub sup small mark blockquote
  pre code ul ol li dl dt dd table caption thead tbody tfoot tr th td a img video`.split(/\s+/),
)

/** These tags are removed with their content. All other unknown tags are removed, but their content stays. */
const droppedTags = new Set(
  `script style template noscript iframe frame frameset noframes object embed applet svg math
  head title link meta base textarea select option button input audio canvas xmp plaintext`.split(/\s+/),
)

const allowedStyles = [
  'color',
  'background-color',
  'font-weight',
  'font-style',
  'text-align',
  'text-decoration-line',
  'text-indent',
  'vertical-align',
]
/** Without `initial`: browsers report it for what a shorthand leaves out, such as the colour in `background: none`. */
const safeStyle = /^(?!initial$)(?:[\w.%#-]+|rgba?\([\d\s,.%/]+\))$/

/**
 * Sanitizes HTML of the server or of users by the lists above. It is parsed into a document without a window, where no
 * script runs and nothing loads. Relative URLs of pictures and videos belong to `origin`.
 */
export function readRichText(html: string, origin: string): RichNode[] {
  const { body } = new DOMParser().parseFromString(html, 'text/html')
  return readChildren(body, origin)
}

const readChildren = (parent: Node, origin: string) => [...parent.childNodes].flatMap(node => readNode(node, origin))

function readNode(node: Node, origin: string): RichNode[] {
  if (node.nodeType === Node.TEXT_NODE) return [node.nodeValue ?? '']
  if (node.nodeType !== Node.ELEMENT_NODE) return []
  const element = node as HTMLElement
  const tag = element.localName
  if (droppedTags.has(tag)) return []
  const children = readChildren(element, origin)
  if (!allowedTags.has(tag)) return children
  const attributes = readAttributes(element, tag, origin)
  if (!attributes) return []
  return [{ tag, attributes, children }]
}

/** Returns nothing for a picture or a video without an allowed URL. */
function readAttributes(element: HTMLElement, tag: string, origin: string) {
  const attributes: Record<string, string> = {}
  const copyNumbers = (...names: string[]) => {
    for (const name of names) {
      const value = element.getAttribute(name) ?? ''
      if (/^\d{1,4}$/.test(value)) attributes[name] = value
    }
  }
  const style = allowedStyles
    .map(name => [name, element.style.getPropertyValue(name)])
    .filter(([, value]) => safeStyle.test(value!))
    .map(([name, value]) => `${name}: ${value}`)
  if (style.length) attributes.style = style.join('; ')

  if (tag === 'a') {
    const url = readLinkUrl(element.getAttribute('href') ?? '')
    if (url) attributes['data-link'] = url // `RichText` handles taps on it
  }
  if (tag === 'td' || tag === 'th') copyNumbers('colspan', 'rowspan')
  if (tag === 'img' || tag === 'video') {
    const source = element.getAttribute('src') ?? element.querySelector('source')?.getAttribute('src') ?? ''
    const url = readMediaUrl(source, tag, origin)
    if (!url) return undefined
    attributes.src = url
    copyNumbers('width', 'height')
  }
  if (tag === 'img') attributes.alt = element.getAttribute('alt') ?? ''
  return attributes
}

/** Allows websites, pages of the app, phone numbers and e-mail addresses. */
function readLinkUrl(text: string) {
  const url = text.replace(/\s/g, '')
  return /^(?:https?:\/\/|\/(?![/\\])|tel:|mailto:)/i.test(url) ? url : undefined
}

/** Allows websites, and for pictures also data URLs. */
function readMediaUrl(text: string, tag: string, origin: string) {
  if (!text.trim()) return undefined
  try {
    const { protocol, href } = new URL(text, origin)
    return /^https?:$/.test(protocol) || (tag === 'img' && /^data:image\//i.test(href)) ? href : undefined
  } catch {
    return undefined
  }
}
