import type { Id } from '@/api/parameters'
import type { SupplyQuoteRecord } from '@/api/supply'
import { formatExactPrice } from '@/ui/formatMoney'
import type { CardFacts } from './facts'
import { NOT_PROVIDED } from './summaryRows'

/** Form values of a quote, with the server's field names. */
export interface QuickQuoteForm {
  price: string
  quantity: string
  exchange_time: string
  remark: string
}

/** Applies to every quote, in forms and lists. */
export const QUOTE_TERMS = '单价，默认含税'

/** A quote on an inquiry. */
export interface ReceivedQuote {
  id: string
  /** Empty when the server hides the sender, who can't be contacted then. */
  userId: string
  isMine: boolean
  name: string
  avatar: string
  /** Exact, because the owner may accept it: 214,800 */
  price: string
  quantity: string
  /** 3天, 1周, 现货 */
  delivery: string
  remark: string
  /** When it was sent, in seconds. 0 if unknown. */
  sentAt: number
}

/** Ids and names by which the signed-in user's own quotes are recognised. */
interface CurrentUser {
  ids: readonly unknown[]
  names: readonly unknown[]
}

/** `index` becomes the key of a quote without an id. */
export function readQuote(
  {
    id,
    quote_uid: userId = '',
    user = {},
    is_mine,
    price,
    quantity,
    exchange_time,
    remark,
    created_at: sentAt = 0,
  }: SupplyQuoteRecord,
  index: number,
  me?: CurrentUser,
): ReceivedQuote {
  const name = user.remark_name || user.nickname
  const isMine = is_mine === undefined ? isOwnQuote(userId, name, me) : is_mine === 1
  return {
    id: String(id || `quote_${index}`),
    userId: String(userId),
    isMine,
    name: isMine ? '我的报价' : name || NOT_PROVIDED,
    avatar: user.avatar ?? '',
    price: formatExactPrice(price.trim()) || NOT_PROVIDED,
    quantity: quantity.trim(),
    delivery: formatDeliveryTime(exchange_time),
    remark: remark.trim(),
    sentAt,
  }
}

/** Names aren't unique, so they only count when the quote has no user id. */
const isOwnQuote = (userId: Id, name = '', me?: CurrentUser) =>
  userId ? me?.ids.some(id => String(id) === String(userId)) === true : name !== '' && me?.names.includes(name) === true

const formatDeliveryTime = (text: string) =>
  text
    .replace(/^交付|交付$/g, '')
    .trim()
    .replace('一周', '1周')
    .replace('一个月', '1个月')

/** 数量 2 / 1 天交付, or 数量 2 · 1天交付 with `compact`. There 现货 and 期货 stand alone. */
export function describeQuote({ quantity, delivery }: ReceivedQuote, { compact = false } = {}) {
  const isStockStatus = compact && /现货|期货/.test(delivery)
  const deliveryTime = compact ? delivery : delivery.replace(/^([\d.]+)\s*(天|周|个月|月)$/, '$1 $2')
  const deliveryText = deliveryTime && !isStockStatus ? `${deliveryTime}交付` : deliveryTime
  return [quantity && `数量 ${quantity}`, deliveryText].filter(Boolean).join(compact ? ' · ' : ' / ')
}

/** First message to the sender of a quote. */
export const getQuoterGreeting = (
  { price, quantity }: ReceivedQuote,
  { model, category, quantity: requestedQuantity }: Pick<CardFacts, 'model' | 'category' | 'quantity'>,
) =>
  `您好，已收到您对${model || category || NOT_PROVIDED}的报价：${price}，可供数量：${quantity || NOT_PROVIDED}；我方需求数量：${requestedQuantity || NOT_PROVIDED}。期待与您进一步沟通！`
