import { buildLandingLink } from '@/domain/sharing/landingLink'
import { startDrawing } from '@/platform/canvas'
import { getPublicFields } from './ownQuote'
import type { OwnQuote } from './ownQuote'
import type { Sharer } from './sharer'

const SHARED_QUOTE_PAGE = '/pages/chat/group_chat/quote_share_entry'

/** The link opens `SharedQuote.vue`, which shows the quote and opens a chat with the user who shared it. */
export const buildQuoteLink = (quote: OwnQuote, sharer: Sharer) =>
  buildLandingLink(
    {
      type: 'goods', // stands for a listing; a quote isn't one, but only links to listings contain `options`
      id: quote.id || 1, // the landing page expects an id
      options: {
        share_uuid: sharer.uuid,
        share_uid: sharer.uid,
        share_name: sharer.name,
        quote_id: quote.id,
        ...getPublicFields(quote),
      },
    },
    SHARED_QUOTE_PAGE,
  )

const LABEL_COLOR = '#a0a0a0'

/** Long texts are cut off, so that they fit into the picture. */
async function drawQuote(quote: OwnQuote) {
  const { title, price, price_unit, spec, status, warranty, date } = getPublicFields(quote)
  const drawing = await startDrawing(720, 500)
  const drawText = (text: string, x: number, y: number, size: number, color: string) =>
    drawing.text(text, { x, y, size, color })
  drawing.box({ x: 0, y: 0, width: 720, height: 500 }, '#ffffff')
  drawText((title || '报价详情').slice(0, 26), 56, 90, 34, '#111111')
  drawText('价格：', 56, 165, 24, LABEL_COLOR)
  drawText(`¥${price ? price + price_unit : '--'}`, 146, 167, 56, '#ff2e2e')
  // `SharedQuote.vue` has the same default texts.
  const rows = [
    ['规格：', spec || 'GPU', 230],
    ['状态：', status || '全新', 290],
    ['质保：', warranty || '1年', 350],
  ] as const
  for (const [label, value, y] of rows) {
    drawText(label, 56, y, 24, LABEL_COLOR)
    drawText(value.slice(0, 20), 146, y, 24, '#333333')
  }
  drawText(date.slice(0, 10), 56, 430, 24, '#9f9f9f')
  return drawing.toFile({ name: 'quote.png' })
}

/** Returns a function that draws a quote. It caches the latest picture until the quote changes. */
export function createQuotePictureCache() {
  let cached: { key: string; picture: Promise<File> } | undefined
  return (quote: OwnQuote) => {
    const key = JSON.stringify(quote)
    if (cached?.key === key) return cached.picture
    const entry = { key, picture: drawQuote(quote) }
    cached = entry
    entry.picture.catch(() => {
      if (cached === entry) cached = undefined
    })
    return entry.picture
  }
}
