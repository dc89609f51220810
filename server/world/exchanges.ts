import type { ExchangeChoice, ExchangedGoods } from '@/api/points'
import type { World } from '.'
import { refuse } from '../routes'
import { addressesOf, addressLine } from './addresses'
import { yuan } from './goods'
import { RECEIVE_SECONDS, serialNumber } from './orders'
import type { Parcel, PayWay } from './orders'
import { sendParcel } from './parcels'
import { seedPointsGoods } from './seed/rewards'
import type { PointsProduct } from './seed/rewards'
import { state } from './state'
import { addLedgerEntry } from './wallet'

const PAY_SECONDS = 30 * 60

/** Higher than all order ids of the mall, because some endpoints accept both. */
const FIRST_ID = 700_001

/** An order paid with points, and possibly money. */
export interface Exchange {
  order_id: number
  order_sn: string
  uid: number
  created_at: number
  paid_at?: number
  way: PayWay
  status: 0 | 1 | 2 | 3
  /** Time of the last status change. */
  since: number
  points: number
  /** Cents. */
  pay: number
  mark: string
  receiver: { real_name: string, user_phone: string, user_address: string }
  product: PointsProduct
  unique: string
  count: number
  info: ExchangedGoods
  parcel?: Parcel
  /** The shop's own courier. */
  courier?: { name: string, phone: string }
  isHidden?: true
}

export const pointsGoodsOf = state('points goods', seedPointsGoods)

/** The product and price of a request. */
export function readChoice(world: World, { product_id, unique, cart_num }: Partial<ExchangeChoice>) {
  const product = pointsGoodsOf.of(world).find(one => one.product_id === Number(product_id))
  const sku = product?.skus.find(one => one.unique === String(unique))
  const count = Number(cart_num)
  if (!product || !sku) refuse('商品已下架')
  if (!Number.isInteger(count) || count < 1) refuse('兑换数量不正确')
  if (product.limit && count > product.limit) refuse(`每次限购${product.limit}件`)
  const info: ExchangedGoods = {
    product: { image: product.image, store_name: product.store_name },
    productAttr: { image: sku.image, sku: sku.value, ot_price: sku.points, price: yuan(sku.cents) },
  }
  return { product, sku, count, info, points: sku.points * count, pay: sku.cents * count }
}

export type Choice = ReturnType<typeof readChoice>

const exchanges = state('exchanges', (world): Exchange[] => {
  const receiver = { real_name: '何以川', user_phone: '13705713316', user_address: '浙江省杭州市余杭区仓前街道良睦路 1399 号未来科技城 5 幢 802 室' }
  const seed = (daysAgo: number, index: number, status: Exchange['status'], more: Partial<Exchange> = {}): Exchange => {
    const at = world.begun - daysAgo * 86400
    const product = pointsGoodsOf.of(world)[index]!
    const choice = readChoice(world, { product_id: product.product_id, unique: product.skus[0]!.unique, cart_num: 1 })
    const exchange = write(7, choice, FIRST_ID + index, at, receiver)
    return Object.assign(exchange, { paid_at: at + 40, status, since: at + 86400, ...more })
  }
  const sent = seed(2, 6, 1)
  sent.parcel = sendParcel({ order_id: sent.order_id, mer_id: 1, to: sent.receiver.user_address }, sent.since, 6 * 3600)
  return [sent, seed(5, 9, 1, { courier: { name: '李师傅', phone: '13588201173' } }), seed(33, 7, 3)]
})

function write(uid: number, { product, sku, count, info, points, pay }: Choice, order_id: number, created_at: number, receiver: Exchange['receiver'], mark = ''): Exchange {
  return {
    order_id,
    order_sn: serialNumber('JF', created_at, order_id),
    uid,
    created_at,
    way: 'balance',
    status: 0,
    since: created_at,
    points,
    pay,
    mark,
    receiver,
    product,
    unique: sku.unique,
    count,
    info,
  }
}

const ids = state('exchange ids', () => ({ last: FIRST_ID + 99 }))
const nextId = (world: World) => ++ids.of(world).last

const skuOf = ({ product, unique }: Exchange) => product.skus.find(sku => sku.unique === unique)!

/** Takes stock and points. If money is due and isn't paid in time, `applyExchangeDeadlines` returns both. */
export function placeExchange(world: World, uid: number, choice: Choice, address_id: number, mark: string) {
  const { sku, count, points, pay, product } = choice
  if (sku.stock < count) refuse(sku.stock ? `只剩${sku.stock}件` : '商品已兑完')
  const address = addressesOf(world, uid).find(one => one.address_id === address_id) ?? refuse('请选择收货地址')
  const receiver = { real_name: address.real_name, user_phone: address.phone, user_address: addressLine(address) }
  const exchange = write(uid, choice, nextId(world), world.now(), receiver, mark)
  addLedgerEntry(world, uid, 'points', -points, `积分兑换 ${product.store_name.split(/[ ，]/)[0]}`)
  sku.stock -= count
  product.sales += count
  exchanges.of(world).unshift(exchange)
  if (!pay) exchange.paid_at = exchange.created_at
  return exchange
}

export const payUntil = ({ created_at }: Exchange) => created_at + PAY_SECONDS

/** Applies everything that happens automatically over time. */
export function applyExchangeDeadlines(world: World) {
  const now = world.now()
  const all = exchanges.of(world)
  for (const exchange of [...all]) {
    if (!exchange.paid_at && payUntil(exchange) <= now) {
      all.splice(all.indexOf(exchange), 1)
      skuOf(exchange).stock += exchange.count
      exchange.product.sales -= exchange.count
      addLedgerEntry(world, exchange.uid, 'points', exchange.points, '兑换取消退回积分')
    } else if (exchange.status === 1 && exchange.since + RECEIVE_SECONDS <= now) Object.assign(exchange, { status: 3, since: now })
  }
  return all
}

export const exchangesOf = (world: World, uid: number) => applyExchangeDeadlines(world).filter(exchange => exchange.uid === uid && !exchange.isHidden)

export const findExchange = (world: World, uid: number, id: unknown) => exchangesOf(world, uid).find(({ order_id }) => order_id === Number(id))
