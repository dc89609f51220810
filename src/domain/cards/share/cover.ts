import { truncateCanvasText, wrapCanvasText } from '@/platform/canvasText'
import type { TextMeasure } from '@/platform/canvasText'
import { getFacts, getValidity } from '../card'
import type { SupplyCard } from '../card'
import { kinds } from '../kinds'
import { formatSupplyCardPriceWithCurrency } from '../texts'
import { findCategoryPicture } from './categoryPicture'

/** Size of a shared card's picture, in pixels. */
export const COVER_WIDTH = 675
export const COVER_HEIGHT = 540

interface Box {
  x: number
  y: number
  width: number
  height: number
  radius: number
  fill: string
  stroke?: string
}
interface Text {
  text: string
  x: number
  y: number
  size: number
  color: string
  align?: 'center'
  isNumber?: boolean
}

/** Layout of the picture, ready to draw. */
interface Cover {
  boxes: Box[]
  texts: Text[]
  /** Arrow on the button. */
  arrow: [x: number, y: number][]
  /** Picture of the goods. It is scaled to fit and centred in this box. */
  picture?: { src: string; x: number; y: number; width: number; height: number }
}

const TEXT_COLOR = '#273244'
const LABEL_COLOR = '#9CA3AF'
const ACCENT_COLOR = '#FF6A16'

/** Title of the shared link: the goods, or the kind of card. */
export function getShareTitle(card: SupplyCard) {
  const { model, category } = getFacts(card)
  return model || category || kinds[card.kind].title
}

/** `measurerFor` returns a text measurer for a font size. */
export function layOutCover(card: SupplyCard, measurerFor: (size: number) => TextMeasure): Cover {
  const { name: kindName, shareButtonText, formFields } = kinds[card.kind]
  const hasPrice = formFields.includes('price')
  const facts = getFacts(card)
  const src = findCategoryPicture(facts.category)
  const price = hasPrice ? formatSupplyCardPriceWithCurrency(facts.price) : ''
  const badgeWidth = Math.max(112, kindName.length * 38 + 58)
  const button = price ? { x: 424, width: 202 } : { x: 240, width: 196 }
  const buttonRight = button.x + button.width
  const badgeText: Text = { text: kindName, x: 18 + badgeWidth / 2, y: 47, size: 28, color: '#FFFFFF', align: 'center' }
  const buttonText: Text = {
    text: shareButtonText,
    x: button.x + button.width / 2 - 9, // left of the middle, because the arrow follows
    y: 465,
    size: 27,
    color: '#FFFFFF',
    align: 'center',
  }
  /** In place of a picture. */
  const categoryText: Text = {
    text: truncateCanvasText(measurerFor(54), facts.category || '算力', 190),
    x: 166,
    y: 218,
    size: 54,
    color: '#FFE5D7',
    align: 'center',
  }

  return {
    boxes: [
      // The background, the card, the picture's frame, the badge and the button.
      { x: 0, y: 0, width: COVER_WIDTH, height: COVER_HEIGHT, radius: 0, fill: '#F3F4F6' },
      { x: 18, y: 18, width: 639, height: 504, radius: 20, fill: '#FFFCFA', stroke: ACCENT_COLOR },
      { x: 42, y: 82, width: 248, height: 272, radius: 14, fill: '#FFF7F2' },
      { x: 18, y: 18, width: badgeWidth, height: 58, radius: 18, fill: '#FF741C' },
      { ...button, y: 434, height: 62, radius: 31, fill: '#FF6614' },
    ],
    texts: [
      ...(src ? [] : [categoryText]),
      badgeText,
      ...(hasPrice ? layOutGrid(card, measurerFor) : layOutList(card, measurerFor)),
      ...(price ? layOutPrice(price, facts.tax, button.x, measurerFor) : []),
      buttonText,
    ],
    arrow: [
      [buttonRight - 29, 456],
      [buttonRight - 20, 465],
      [buttonRight - 29, 474],
    ],
    ...(src && { picture: { src, x: 54, y: 94, width: 224, height: 248 } }),
  }
}

/** The picture leaves the app, so it shows a duration rather than a date. */
function getDuration(card: SupplyCard) {
  const { valid_days: days = 0 } = card.payload
  return days > 0 ? `${days}天` : getValidity(card)
}

const createLabel = (text: string, x: number, y: number): Text => ({ text, x, y, size: 22, color: LABEL_COLOR })
const createValue = (text: string, x: number, y: number): Text => ({ text, x, y, size: 30, color: TEXT_COLOR })

/** Leaves out unknown facts, and those that don't fit. */
function layOutList(card: SupplyCard, measurerFor: (size: number) => TextMeasure) {
  const { model, description, quantity, delivery } = getFacts(card)
  const rows = [
    { name: '型号', text: model, isLong: true },
    { name: '描述', text: description, isLong: true },
    { name: '数量', text: quantity },
    ...(kinds[card.kind].formFields.includes('delivery') ? [{ name: '产品状态', text: delivery }] : []),
    { name: '有效期', text: getDuration(card) },
  ]
  const texts: Text[] = []
  let y = 68
  for (const { name, text, isLong } of rows) {
    if (!text || y > 376) continue
    const lines = isLong
      ? wrapCanvasText(measurerFor(30), text, 290, 2)
      : [truncateCanvasText(measurerFor(30), text, 290)]
    texts.push(createLabel(name, 326, y), ...lines.map((line, index) => createValue(line, 326, y + 34 * (index + 1))))
    y += isLong ? 56 + 30 * lines.length : 76
  }
  return texts
}

function layOutGrid(card: SupplyCard, measurerFor: (size: number) => TextMeasure) {
  const { model, description, quantity, origin, delivery, condition, invoice, services } = getFacts(card)
  const wideCells = [
    ['型号', model],
    ['描述', description],
    ['数量', quantity],
  ].filter(([, text]) => text)
  const narrowCells = [
    ['货源地', origin],
    ['产品状态', delivery],
    ['成色', condition],
    ['发票', invoice],
    ['服务', services.join('、')],
    ['有效期', getDuration(card)],
  ].filter(([, text]) => text)
  /** Two narrow cells share a row. */
  const narrowRows = narrowCells.flatMap((_, index) => (index % 2 ? [] : [narrowCells.slice(index, index + 2)]))
  const rows = [...wideCells.map(cell => [cell]), ...narrowRows]

  /** The model comes first and has two lines. The other rows share the remaining height. */
  const tallRowCount = model ? 1 : 0
  const normalHeight = Math.min(76, (390 - tallRowCount * 100) / (rows.length - tallRowCount))
  const texts: Text[] = []
  let y = 40
  for (const [index, cells] of rows.entries()) {
    const isTall = index < tallRowCount
    const height = isTall ? 100 : normalHeight
    const width = index < wideCells.length ? 306 : 145
    for (const [column, [name, text]] of cells.entries()) {
      const x = 316 + 161 * column
      texts.push(createLabel(name!, x, y + 11))
      const lines = isTall
        ? wrapCanvasText(measurerFor(30), text, width, 2)
        : [truncateCanvasText(measurerFor(30), text, width)]
      const linePositions = isTall ? [44, 76] : [Math.min(45, height - 17)]
      texts.push(...lines.map((line, lineIndex) => createValue(line, x, y + linePositions[lineIndex]!)))
    }
    y += height
  }
  return texts
}

function layOutPrice(price: string, tax: string, buttonX: number, measurerFor: (size: number) => TextMeasure): Text[] {
  const taxWidth = tax ? measurerFor(20).measureText(tax).width + 10 : 0
  // The price begins at 46 and ends 24 before the button.
  const text = truncateCanvasText(measurerFor(42), price, Math.max(80, buttonX - 46 - 24 - taxWidth))
  const { width } = measurerFor(42).measureText(text)
  return [
    { text, x: 46, y: 462, size: 42, color: '#FF5D0A', isNumber: true },
    ...(tax ? [{ text: tax, x: 46 + width + 10, y: 468, size: 20, color: '#8A8F98' }] : []),
  ]
}
