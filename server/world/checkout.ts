import type { UserAddress } from '@/api/addresses'
import type { TakePlace } from '@/api/orders'
import type { World } from '.'
import { refuse } from '../routes'
import { addressesOf } from './addresses'
import { cartOf, priceLine } from './cart'
import type { PricedLine } from './cart'
import { couponFits, couponsOf, isMeantFor } from './coupons'
import type { Coupon, HeldCoupon } from './coupons'
import { freightFor } from './freight'
import { isSold, productOf, whyGone } from './goods'
import type { Product } from './goods'
import { POINT_CENTS, walletOf } from './wallet'

/** The user's choices at the checkout. */
export interface CheckoutChoices {
  cart_id: number[]
  address_id: number
  /** Ids of the shops where the user picks up the goods. */
  takes: number[]
  /** Shop id → coupons. 0: the platform's coupons. */
  use_coupon: Record<string, number[]>
  use_integral: boolean
}

export interface HeldOffer {
  held: HeldCoupon
  coupon: Coupon
  checked: boolean
  /** The goods cost less than the coupon's minimum, or the coupon is only for paying members. */
  disabled: boolean
}

export interface ShopPart {
  mer_id: number
  lines: (PricedLine & { undelivered: boolean, allow_take: boolean })[]
  take?: TakePlace
  isTake: boolean
  coupons: HeldOffer[]
  /** Cents. `goods` is due now: for a presale with a deposit, only the deposit. Its balance and freight are due later. */
  goods: number
  postage: number
  coupon: number
  later: number
}

export interface Checkout {
  order_type: number
  /** 2: a remote service without delivery. */
  order_model: 0 | 2
  address?: UserAddress
  status: 'noAddress' | 'finish' | 'outside'
  shops: ShopPart[]
  coupons: HeldOffer[]
  /** Cents, except the number of points. */
  list: number
  postage: number
  shopCoupon: number
  platformCoupon: number
  member: number
  points: number
  usesPoints: boolean
  pay: number
}

/** Pickup places, by shop. */
const places: Record<number, TakePlace> = {
  1: { mer_take_name: 'Orvane 杭州自提点', mer_take_address: '浙江省杭州市余杭区良睦路 1288 号 1 幢大堂', mer_take_phone: '0571-88220018', mer_take_time: '每天 09:00 - 20:00' },
  5: { mer_take_name: '唐师傅数码 华强北门店', mer_take_address: '广东省深圳市福田区华强北路 2006 号 3 楼 318 柜', mer_take_phone: '13692250167', mer_take_time: '每天 10:00 - 19:00' },
}

/** Provinces without delivery. */
export const farAway = ['台湾省', '香港特别行政区', '澳门特别行政区']
const highlands = ['西藏自治区', '新疆维吾尔自治区']

export const canBeSent = (world: World, product: Product, { province }: UserAddress) =>
  freightFor(world, product, province) !== undefined && !farAway.includes(province) && !(highlands.includes(province) && product.traits.散热 === '水冷')

const sum = <Row>(rows: readonly Row[], amount: (row: Row) => number) => rows.reduce((total, row) => total + amount(row), 0)

/** Distributes an amount by weight. The shares always add up to the amount. */
export function shareOut(amount: number, weights: readonly number[]) {
  const all = sum(weights, weight => weight)
  let before = 0
  let given = 0
  return weights.map((weight) => {
    before += weight
    const share = (all ? Math.round(amount * before / all) : 0) - given
    given += share
    return share
  })
}

/** The amount due now for a line, in cents. */
const nowOf = ({ line, sku, price, product }: PricedLine) => line.cart_num * (product.activity?.presale?.presell_type === 2 ? sku.down_price! : price)

/** The user's coupons for these lines. One coupon for the whole shop and one for some products can apply: the first selected of each. */
function offersFor(world: World, uid: number, lines: PricedLine[], mer_id: number, chosen: readonly number[] = []): HeldOffer[] {
  const { offers, held } = couponsOf(world)
  const found = held.filter(one => one.uid === uid && !one.used).flatMap((one): HeldOffer[] => {
    const coupon = offers.find(({ coupon_id }) => coupon_id === one.coupon_id)!
    const fitting = lines.filter(({ product, bundle }) => !bundle && couponFits(world, coupon, product))
    if (coupon.mer_id !== mer_id || coupon.end_time <= world.now() || !fitting.length) return []
    return [{ held: one, coupon, checked: false, disabled: sum(fitting, nowOf) < coupon.min_price || !isMeantFor(world, uid, coupon) }]
  })
  const taken = new Set<boolean>()
  for (const id of chosen) {
    const offer = found.find(({ held: { coupon_user_id } }) => coupon_user_id === id)
    const isForGoods = mer_id > 0 && offer?.coupon.type === 2
    if (!offer || offer.disabled || taken.has(isForGoods)) continue
    offer.checked = true
    taken.add(isForGoods)
  }
  return found.sort((one, other) => Number(one.disabled) - Number(other.disabled))
}

const worth = (offers: HeldOffer[]) => sum(offers, ({ checked, coupon }) => checked ? coupon.price : 0)

/** Calculates all prices of a checkout. Nothing else does. */
export function priceCheckout(world: World, uid: number, choices: CheckoutChoices): Checkout {
  const inCart = cartOf(world, uid)
  const priced = choices.cart_id.map((id) => {
    const line = inCart.find(({ cart_id }) => cart_id === id) ?? refuse('这些商品已提交过订单或已移出购物车，请到“我的订单”查看')
    const found = priceLine(world, line)
    if (!found || !isSold(world, found.product)) refuse(`“${productOf(world, line.product_id)?.store_name ?? '商品'}”${found ? whyGone(found.product) : '的这个规格已下架'}，请重新选择`)
    return found
  })
  if (!priced.length) refuse('请选择要购买的商品')
  return priceLines(world, uid, priced, choices)
}

/** Whether the lines with delivery can be sent to the address. */
function statusOf(sent: ShopPart[], address?: UserAddress): Checkout['status'] {
  if (sent.length && !address) return 'noAddress'
  return sent.some(({ lines }) => lines.some(({ undelivered }) => undelivered)) ? 'outside' : 'finish'
}

export function priceLines(world: World, uid: number, priced: PricedLine[], choices: CheckoutChoices): Checkout {
  const alone = priced.find(({ product }) => product.product_type === 2 || product.product_type === 4)
  if (alone && priced.length > 1) refuse('预售和拼团商品需要单独购买')
  const isRemote = priced.every(({ product }) => product.is_remote)
  if (!isRemote && priced.some(({ product }) => product.is_remote)) refuse('远程服务需要单独购买')

  const order_type = alone?.product.product_type ?? 0
  const address = addressesOf(world, uid).find(({ address_id }) => address_id === choices.address_id)
  const isDeposit = alone?.product.activity?.presale?.presell_type === 2

  const shops = [...new Set(priced.map(({ product }) => product.mer_id))].map((mer_id): ShopPart => {
    const own = priced.filter(({ product }) => product.mer_id === mer_id)
    const take = isRemote || order_type ? undefined : places[mer_id]
    const lines = own.map(line => ({
      ...line,
      undelivered: !isRemote && address !== undefined && !canBeSent(world, line.product, address),
      // Products in a sale can't be picked up.
      allow_take: !take || line.product.product_type === 0,
    }))
    const isTake = take !== undefined && lines.every(({ allow_take }) => allow_take) && choices.takes.includes(mer_id)
    const postage = isTake || isRemote ? 0 : Math.max(...own.map(({ product, line }) => freightFor(world, product, address?.province, line.cart_num) ?? 0))
    const coupons = offersFor(world, uid, own, mer_id, choices.use_coupon[mer_id])
    const goods = sum(own, nowOf)
    const rest = sum(own, ({ line, price }) => line.cart_num * price) - goods
    return { mer_id, lines, take, isTake, coupons, goods, postage, coupon: Math.min(worth(coupons), goods - 1), later: isDeposit ? rest + postage : 0 }
  })

  // Only the last selected coupon of the platform applies.
  const coupons = offersFor(world, uid, priced, 0, (choices.use_coupon[0] ?? []).slice(-1))
  const shopCoupon = sum(shops, ({ coupon }) => coupon)
  const goods = sum(shops, shop => shop.goods) - shopCoupon
  const platformCoupon = Math.min(worth(coupons), goods - 1)
  const most = order_type ? 0 : Math.floor((goods - platformCoupon) / 10 / POINT_CENTS)
  const points = Math.min(walletOf(world, uid).points, most)
  const usesPoints = choices.use_integral && points > 0
  const postage = isDeposit ? 0 : sum(shops, shop => shop.postage)
  const member = sum(priced, ({ isMemberPrice, sku, price, line }) => isMemberPrice ? (sku.price - price) * line.cart_num : 0)

  const sent = isRemote ? [] : shops.filter(({ isTake }) => !isTake)
  return {
    order_type,
    order_model: isRemote ? 2 : 0,
    address,
    status: statusOf(sent, address),
    shops,
    coupons,
    list: sum(priced, ({ line, price }) => line.cart_num * price) + member,
    postage,
    shopCoupon,
    platformCoupon,
    member,
    points,
    usesPoints,
    pay: goods - platformCoupon - (usesPoints ? points * POINT_CENTS : 0) + postage,
  }
}
