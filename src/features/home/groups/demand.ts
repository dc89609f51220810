import { findFact } from '@/domain/cards/lines'
import { kinds, readCardKind } from '@/domain/cards/kinds'
import { mergeLayers } from '@/domain/cards/layers'
import { readMoment } from '@/domain/cards/times'
import { findRows, firstNonEmptyText, isRecord, valuesOf } from '@/domain/fields'
import type { Fields } from '@/domain/fields'

/** Under which names a card carries what it says; a later one knows better. */
const layers = [
  'data',
  'card_data',
  'cardData',
  'card_payload',
  'cardPayload',
  'inquiryCard',
  'inquiry_card',
  'supply_card',
  'supplyCard',
  'supply',
  'supply_info',
  'supplyInfo',
  'detail',
  'info',
  'msn',
  'plainText',
  'plain_text',
]

/** 求购：内存/DDR5 64G. Empty for a card that says nothing. */
export function getDemandText(card: Fields) {
  const all = mergeLayers(card, layers)
  // What stands on the card itself counts more than what it was made of.
  const first = (...places: (string | RegExp)[]) => findFact(card, places) || findFact(all, places)

  const category = first('market_category_name', 'category_name', 'category', /品类|分类/)
  const product = first('market_product_name', 'product_name', 'model', 'model_name', /型号|产品|商品|配置|描述/) || findFact(all, ['description', 'requirement', 'source'])
  const title = first('title', 'name', 'description', 'content') || findFact(all, ['msn', 'plain_text'])
  const subject = category && product && !product.includes(category) ? `${category}/${product}` : product || category || title
  const word = first('card_type', 'post_type', 'supply_type', 'type')
  const { hall: { name } } = kinds[readCardKind(word) ?? (word ? 'other' : 'inquiry')]
  return subject && `${name}：${subject}`
}

const timeNames = ['sent_at', 'created_at', 'create_time', 'send_time', 'release_time', 'publish_time', 'updated_at']

const timeOf = (card: Fields) => readMoment(firstNonEmptyText(...valuesOf(card, ...timeNames), ...valuesOf(mergeLayers(card, layers), ...timeNames)))

/** What a group's newest cards say, the oldest of them first. Cards without a time count as older; without any time their order counts. */
export function readDemand(cards: unknown, most: number) {
  const told = findRows(cards, 'list', 'records', 'items', 'rows').filter(isRecord)
    .map(card => ({ text: getDemandText(card), time: timeOf(card) }))
    .filter(({ text }) => text)
  const chosen = told.some(({ time }) => time) ? told.toSorted((one, other) => one.time - other.time).slice(-most) : told.slice(0, most)
  return chosen.map(({ text }) => text)
}
