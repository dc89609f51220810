import type { IndexCard } from '@/api/groups'
import { kinds, readCardKind } from '@/domain/cards/kinds'

/** A card in one line: 求购：内存/DDR5 64G. Empty for a card without any data. */
export function getCardText(card: IndexCard) {
  const getValue = (label: RegExp) => card.summary?.find(line => line.value && label.test(line.label))?.value
  const category = card.market_category_name || getValue(/品类|分类/)
  const product = card.market_product_name || getValue(/型号|产品|商品|配置|描述/) || card.description
  const goods = category && product && !product.includes(category) ? `${category}/${product}` : product || category
  const subject = (goods || card.title || card.content)?.trim()
  // A card without a type is an inquiry.
  const kind = readCardKind(card.card_type) ?? (card.card_type ? 'other' : 'inquiry')
  const { name } = kinds[kind].hall // as in the order hall: 出售, not 商品
  return subject ? `${name}：${subject}` : ''
}

/**
 * Texts of the newest cards, oldest first. Cards without a time count as older. If none has a time, the server's order
 * decides.
 */
export function readNewestCardTexts(cards: readonly IndexCard[], maxCount: number) {
  const texts = cards.map(card => ({ text: getCardText(card), time: card.sent_at || 0 })).filter(({ text }) => text)
  const hasTimes = texts.some(({ time }) => time)
  const newestTexts = hasTimes
    ? texts.toSorted((one, other) => one.time - other.time).slice(-maxCount)
    : texts.slice(0, maxCount)
  return newestTexts.map(({ text }) => text)
}
