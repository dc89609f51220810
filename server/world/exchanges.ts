/*
 * Lets users exchange points, and sometimes money, for goods, and keeps these exchanges for each
 * world. A request is first checked and priced by `readExchangeChoice`, and the result goes to
 * `placeExchange`, which takes stock and points and stores the exchange. No timer handles
 * deadlines: they are applied whenever exchanges are read through `exchangesOf` or `findExchange`.
 * Products are shared objects, so changes to their stock and sales show up wherever `pointsGoods`
 * is read.
 */
import type { World } from '.'
import type { ExchangeChoice, ExchangedGoods } from '@/api/points'
import { refuse } from '../routes'
import { addressesOf, formatAddress } from './addresses'
import { formatYuanWithCents } from './goods'
import { RECEIVE_SECONDS, createOrderNumber } from './orders'
import type { Parcel, PaymentMethod } from './orders'
import { sendParcel } from './parcels'
import { DEMO_UID } from './seed/people'
import { seedPointsGoods } from './seed/rewards'
import type { PointsProduct } from './seed/rewards'
import { addLedgerEntry } from './wallet'
import { worldState } from './worldState'

const PAY_SECONDS = 30 * 60

/** Higher than all order ids of the mall, because some endpoints accept both. */
const FIRST_ID = 700_001

/** `mer_id` of Orvane's own shop, which sends the goods. */
export const OWN_SHOP_ID = 1

/** An order paid with points, and possibly money. */
export interface Exchange {
  order_id: number
  order_sn: string
  uid: number
  created_at: number
  /**
   * Missing until paid. `status` can't tell this, because it is 0 both before and after the
   * payment.
   */
  paid_at?: number
  paymentMethod: PaymentMethod
  /** 0: to ship, 1: shipped, 2: received, 3: completed. */
  status: 0 | 1 | 2 | 3
  /** Time of the last status change. */
  statusChangedAt: number
  /**
   * Total for all pieces, as is `pay`.
   */
  points: number
  /** Cents. */
  pay: number
  mark: string
  receiver: { real_name: string; user_phone: string; user_address: string }
  /**
   * The live product, not a copy, so that a cancelled exchange can return its stock. `info` keeps
   * the details from the time of the order.
   */
  product: PointsProduct
  /** Id of the variant. */
  unique: string
  count: number
  /** The product as it was when it was ordered. */
  info: ExchangedGoods
  parcel?: Parcel
  /** The shop's own courier. */
  courier?: { name: string; phone: string }
  /** The user has deleted it from their list. */
  isHidden?: true
}

export const pointsGoods = worldState('points goods', seedPointsGoods)

/** The product and price of a request. */
export function readExchangeChoice(world: World, { product_id, unique, cart_num }: Partial<ExchangeChoice>) {
  const product = pointsGoods.of(world).find(one => one.product_id === Number(product_id))
  const sku = product?.skus.find(one => one.unique === String(unique))
  // A missing quantity becomes NaN, which the integer check below refuses.
  const count = Number(cart_num)
  // `refuse` must not return, since the code below relies on both values being present.
  if (!product || !sku) refuse('商品已下架')
  if (!Number.isInteger(count) || count < 1) refuse('兑换数量不正确')
  // Limits a single exchange and doesn't count earlier ones. A limit of 0 means none.
  if (product.limit && count > product.limit) refuse(`每次限购${product.limit}件`)
  const info: ExchangedGoods = {
    product: { image: product.image, store_name: product.store_name },
    productAttr: { image: sku.image, sku: sku.value, ot_price: sku.points, price: formatYuanWithCents(sku.cents) },
  }
  // `points` and `pay` are totals, while `info` holds the price of one piece. Three pieces at 500
  // points and 990 cents give 1500 points and 2970 cents, with 9.90 in `info`. Stock is checked
  // later, in `placeExchange`.
  return { product, sku, count, info, points: sku.points * count, pay: sku.cents * count }
}

export type PricedExchange = ReturnType<typeof readExchangeChoice>

const exchanges = worldState('exchanges', (world): Exchange[] => {
  const receiver = {
    real_name: '何以川',
    user_phone: '13705713316',
    user_address: '浙江省杭州市余杭区仓前街道良睦路 1399 号未来科技城 5 幢 802 室',
  }
  const createSeed = ({
    daysAgo,
    productIndex,
    ...fields
  }: { daysAgo: number; productIndex: number } & Partial<Exchange>): Exchange => {
    const orderedAt = world.startedAt - daysAgo * 86400
    const product = pointsGoods.of(world)[productIndex]!
    const choice = readExchangeChoice(world, {
      product_id: product.product_id,
      unique: product.skus[0]!.unique,
      cart_num: 1,
    })
    // Index 6 gives id 700007. Each seed needs a different index, below 100, to keep its id
    // unique.
    const exchange = createExchange(DEMO_UID, choice, FIRST_ID + productIndex, orderedAt, receiver)
    // `fields` comes last, so a seed can override these defaults. By default, the status changed a
    // day after the order.
    return Object.assign(exchange, { paid_at: orderedAt + 40, statusChangedAt: orderedAt + 86400, ...fields })
  }
  const shipped = createSeed({ daysAgo: 2, productIndex: 6, status: 1 })
  const parcelStepSeconds = 6 * 3600
  // Added afterwards, because the parcel needs the id, the address and the shipping time of the
  // finished exchange.
  shipped.parcel = sendParcel(
    { order_id: shipped.order_id, mer_id: OWN_SHOP_ID, address: shipped.receiver.user_address },
    shipped.statusChangedAt,
    parcelStepSeconds,
  )
  return [
    shipped,
    createSeed({ daysAgo: 5, productIndex: 9, status: 1, courier: { name: '李师傅', phone: '13588201173' } }),
    createSeed({ daysAgo: 33, productIndex: 7, status: 3 }),
  ]
})

/**
 * Only builds the record, still unpaid. Taking stock and points is left to `placeExchange`, so the
 * seeds change neither.
 */
function createExchange(
  uid: number,
  { product, sku, count, info, points, pay }: PricedExchange,
  order_id: number,
  created_at: number,
  receiver: Exchange['receiver'],
  mark = '',
): Exchange {
  return {
    order_id,
    order_sn: createOrderNumber('JF', created_at, order_id),
    uid,
    created_at,
    paymentMethod: 'balance',
    status: 0,
    statusChangedAt: created_at,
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

const ids = worldState('exchange ids', () => ({ last: FIRST_ID + 99 })) // the seeds have smaller ids
/**
 * The first new id is 700101.
 */
const nextId = (world: World) => ++ids.of(world).last

const skuOf = ({ product, unique }: Exchange) => product.skus.find(sku => sku.unique === unique)!

/** Takes stock and points. If money is due and isn't paid in time, `applyExchangeDeadlines` returns both. */
export function placeExchange(world: World, uid: number, choice: PricedExchange, address_id: number, mark: string) {
  const { sku, count, points, pay, product } = choice
  if (sku.stock < count) refuse(sku.stock ? `只剩${sku.stock}件` : '商品已兑完')
  // Searches only this user's addresses, so the id of somebody else's address is refused.
  const address = addressesOf(world, uid).find(one => one.address_id === address_id) ?? refuse('请选择收货地址')
  const receiver = { real_name: address.real_name, user_phone: address.phone, user_address: formatAddress(address) }
  const exchange = createExchange(uid, choice, nextId(world), world.now(), receiver, mark)
  // Comes before the changes to stock and list, so that an error here leaves both as they were.
  // The text uses the product name up to the first space or comma.
  addLedgerEntry(world, uid, 'points', -points, `积分兑换 ${product.store_name.split(/[ ，]/)[0]}`)
  sku.stock -= count
  product.sales += count
  exchanges.of(world).unshift(exchange)
  // Nothing is due, so it counts as paid at once. Otherwise the payment deadline would cancel it.
  if (!pay) exchange.paid_at = exchange.created_at
  return exchange
}

export const getPaymentDeadline = ({ created_at }: Exchange) => created_at + PAY_SECONDS

/**
 * Removes exchanges that weren't paid in time, and completes those that were shipped long ago. Returns the remaining
 * ones.
 */
export function applyExchangeDeadlines(world: World) {
  const now = world.now()
  const storedExchanges = exchanges.of(world)
  // Loops over a copy, because removing an entry from the list during the loop would skip the next
  // one.
  for (const exchange of [...storedExchanges]) {
    // The deadline itself is already too late: an exchange created at 1000 is removed from 2800
    // on.
    if (!exchange.paid_at && getPaymentDeadline(exchange) <= now) {
      // Once removed, an exchange isn't found by the next call, so its stock and points are
      // returned only once.
      storedExchanges.splice(storedExchanges.indexOf(exchange), 1)
      skuOf(exchange).stock += exchange.count
      exchange.product.sales -= exchange.count
      addLedgerEntry(world, exchange.uid, 'points', exchange.points, '兑换取消退回积分')
    } else if (exchange.status === 1 && exchange.statusChangedAt + RECEIVE_SECONDS <= now)
      Object.assign(exchange, { status: 3, statusChangedAt: now })
  }
  // This is the stored list itself, not a copy, so changing it changes the world's data.
  return storedExchanges
}

export const exchangesOf = (world: World, uid: number) =>
  applyExchangeDeadlines(world).filter(exchange => exchange.uid === uid && !exchange.isHidden)

/**
 * Undefined for an exchange that is hidden, has just expired or belongs to another user.
 */
export const findExchange = (world: World, uid: number, id: unknown) =>
  exchangesOf(world, uid).find(({ order_id }) => order_id === Number(id))
