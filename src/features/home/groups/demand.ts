import type { IndexCard } from '@/api/groups'
import { kinds, readCardKind } from '@/domain/cards/kinds'

/** 求购：内存/DDR5 64G. Empty for a card without any data. */
export function getDemandText(card: IndexCard) {
  const getValue = (label: RegExp) => card.summary?.find(line => line.value && label.test(line.label))?.value
  const category = card.market_category_name || getValue(/品类|分类/)
  const product = card.market_product_name || getValue(/型号|产品|商品|配置|描述/) || card.description
  const subject = category && product && !product.includes(category) ? `${category}/${product}` : product || category || card.title || card.content
  const { hall: { name } } = kinds[readCardKind(card.card_type) ?? (card.card_type ? 'other' : 'inquiry')]
  return subject?.trim() ? `${name}：${subject.trim()}` : ''
}

/**
 * Texts of the newest cards, oldest first. Cards without a time count as older. If none has a time, the server's order
 * decides.
 */
export function readDemand(cards: readonly IndexCard[], most: number) {
  const demands = cards.map(card => ({ text: getDemandText(card), time: card.sent_at || 0 })).filter(({ text }) => text)
  const chosen = demands.some(({ time }) => time) ? demands.toSorted((one, other) => one.time - other.time).slice(-most) : demands.slice(0, most)
  return chosen.map(({ text }) => text)
}
