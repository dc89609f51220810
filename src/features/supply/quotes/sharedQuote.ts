import { buildLandingLink } from '@/domain/sharing/landingLink'
import { startDrawing } from '@/platform/canvas'
import { quoteFacts } from './ownQuote'
import type { OwnQuote } from './ownQuote'

const LANDING = '/pages/chat/group_chat/quote_share_entry'

export interface Sharer {
  uuid: number
  uid: string | number
  name: string
}

/** The link shows the quote and opens a chat with the user who shared it. */
export const buildQuoteLink = (quote: OwnQuote, sharer: Sharer) => buildLandingLink({
  type: 'goods',
  id: quote.id || 1,
  options: { share_uuid: sharer.uuid, share_uid: sharer.uid, share_name: sharer.name, quote_id: quote.id, ...quoteFacts(quote) },
}, LANDING)

const FAINT = '#a0a0a0'

async function drawQuote(quote: OwnQuote) {
  const { title, price, price_unit, spec, status, warranty, date } = quoteFacts(quote)
  const drawing = await startDrawing(720, 500)
  const write = (text: string, x: number, y: number, size: number, color: string) => drawing.text(text, { x, y, size, color })
  drawing.box({ x: 0, y: 0, width: 720, height: 500 }, '#ffffff')
  write((title || '报价详情').slice(0, 26), 56, 90, 34, '#111111')
  write('价格：', 56, 165, 24, FAINT)
  write(`¥${price ? price + price_unit : '--'}`, 146, 167, 56, '#ff2e2e')
  const lines = [['规格：', spec || 'GPU', 230], ['状态：', status || '全新', 290], ['质保：', warranty || '1年', 350]] as const
  for (const [label, value, y] of lines) {
    write(label, 56, y, 24, FAINT)
    write(value.slice(0, 20), 146, y, 24, '#333333')
  }
  write(date.slice(0, 10), 56, 430, 24, '#9f9f9f')
  return drawing.toFile({ name: 'quote.png' })
}

/** Caches the latest picture. Draws it again only when the quote has changed. */
export function keepQuotePicture() {
  let last: { key: string, picture: Promise<File> } | undefined
  return (quote: OwnQuote) => {
    const key = JSON.stringify(quote)
    if (last?.key === key) return last.picture
    const drawn = { key, picture: drawQuote(quote) }
    last = drawn
    drawn.picture.catch(() => { if (last === drawn) last = undefined })
    return drawn.picture
  }
}
