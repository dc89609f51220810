import type { Id } from '@/api/parameters'
import { findRows, firstNonEmptyText, firstPresent, firstSet, isRecord, readFlag, recordOf, valuesOf } from '@/domain/fields'
import type { Fields } from '@/domain/fields'
import { formatExactPrice } from '@/ui/formatMoney'
import type { CardFacts } from './facts'
import { NOTHING } from './lines'

/** A price as it is typed, under the server's names. */
export interface QuickQuoteForm {
  price: string
  quantity: string
  exchange_time: string
  remark: string
}

/** What the price of every quote means, where it is typed and where it is read. */
export const QUOTE_TERMS = '单价，默认含税'

/** Somebody's price for an inquiry. */
export interface ReceivedQuote {
  id: Id
  /** Empty when the server doesn't tell who it is; then nobody can write to them. */
  userId: Id
  isMine: boolean
  name: string
  avatar: string
  /** In full, since somebody accepts it: 214,800 */
  price: string
  quantity: string
  /** 3天, 1周, 现货 */
  delivery: string
  remark: string
}

/** The signed-in person, as far as a quote can name them. */
interface Quoter {
  ids: readonly unknown[]
  names: readonly unknown[]
}

/** Lists come bare, or under a name that depends on the call. `before` says how many stood on earlier pages. */
export function readQuotes(data: unknown, me?: Quoter, before = 0) {
  return findRows(data, 'list', 'records', 'items', 'rows').filter(isRecord).map((record, place) => readQuote(record, before + place, me))
}

const idNames = ['quote_uid', 'quote_user_id', 'quoter_id', 'user_id', 'uid', 'user_uuid', 'uuid', 'member_id']

function readQuote(record: Fields, place: number, me?: Quoter): ReceivedQuote {
  const user = recordOf(record, 'user', 'user_info', 'member', 'quoter')
  const first = (...names: string[]) => firstNonEmptyText(...[record, user].flatMap(from => valuesOf(from, ...names)))
  const ids = [record, user].flatMap(from => valuesOf(from, ...idNames)).concat(user.id).filter(id => firstSet(id) !== undefined)
  const name = first('remark_name', 'name', 'user_name', 'nickname', 'nick_name')
  const isMine = isOwn(record, ids, name, me)
  return {
    id: firstSet(record.id, ...valuesOf(record, 'quote_id')) ?? `quote_${place}`,
    userId: (ids[0] as Id | undefined) ?? '',
    isMine,
    name: isMine ? '我的报价' : name || NOTHING,
    avatar: first('avatar', 'avatar_url', 'user_avatar', 'head_img', 'headimgurl', 'photo'),
    price: formatExactPrice(firstNonEmptyText(...valuesOf(record, 'price', 'quote_price', 'amount', 'money'))) || NOTHING,
    quantity: firstNonEmptyText(...valuesOf(record, 'quantity', 'supply_quantity', 'num', 'count')),
    delivery: readDelivery(firstNonEmptyText(...valuesOf(record, 'exchange_time', 'delivery_time', 'delivery_date'))),
    remark: firstNonEmptyText(record.remark, record.meta),
  }
}

/** Two people may have the same name, so it only counts where nothing else is told. */
function isOwn(record: Fields, ids: readonly unknown[], name: string, me?: Quoter) {
  const flag = firstPresent(...valuesOf(record, 'is_mine', 'is_self', 'is_own', 'mine', 'my_quote').map(value => typeof value === 'boolean' ? String(value) : value))
  if (flag !== undefined) return readFlag(flag) === true
  if (ids.length) return ids.some(id => me?.ids.some(own => String(own) === String(id)))
  return name !== '' && Boolean(me?.names.includes(name))
}

const readDelivery = (text: string) => text.replace(/^交付|交付$/g, '').trim().replace('一周', '1周').replace('一个月', '1个月')

/** 数量 2 / 1 天交付, and where there is less room 数量 2 · 1天交付. */
export function describeQuote({ quantity, delivery }: ReceivedQuote, { tight = false } = {}) {
  const isStock = tight && /现货|期货/.test(delivery)
  const time = tight ? delivery : delivery.replace(/^([\d.]+)\s*(天|周|个月|月)$/, '$1 $2')
  return [quantity && `数量 ${quantity}`, time && (isStock ? time : `${time}交付`)].filter(Boolean).join(tight ? ' · ' : ' / ')
}

/** The first words to who has quoted. */
export const greetQuoter = ({ price, quantity }: ReceivedQuote, { model, category, quantity: wanted }: Pick<CardFacts, 'model' | 'category' | 'quantity'>) =>
  `您好，已收到您对${model || category || NOTHING}的报价：${price}，可供数量：${quantity || NOTHING}；我方需求数量：${wanted || NOTHING}。期待与您进一步沟通！`
