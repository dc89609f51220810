import type { UserAddress } from '@/api/addresses'
import type { PickupPlace } from '@/api/orders'
import type { World } from '.'
import { refuse } from '../routes'
import { addressesOf } from './addresses'
import { cartOf, priceLine } from './cart'
import type { PricedLine } from './cart'
import { isCouponValidFor, couponsOf, canTakeCoupon } from './coupons'
import type { Coupon, UserCoupon } from './coupons'
import { freightFor } from './freight'
import { isOnSale, productOf, getUnavailableReason } from './goods'
import type { Product } from './goods'
import { POINT_CENTS, walletOf } from './wallet'

/** The user's choices at the checkout. */
export interface CheckoutChoices {
  cart_id: number[]
  address_id: number
  /** Ids of the shops where the user picks up the goods. */
  pickupShopIds: number[]
  /** Shop id → coupons. 0: the platform's coupons. */
  use_coupon: Record<string, number[]>
  use_integral: boolean
}

export interface CouponChoice {
  userCoupon: UserCoupon
  coupon: Coupon
  checked: boolean
  /** The goods cost less than the coupon's minimum, or the coupon is only for paying members. */
  disabled: boolean
}

export interface ShopCheckout {
  mer_id: number
  /**
   * `undelivered`: the shop doesn't deliver it to the address. `allow_take`: false shows that this product can't be
   * picked up.
   */
  lines: (PricedLine & { undelivered: boolean; allow_take: boolean })[]
  /** Pickup place. */
  take?: PickupPlace
  isPickup: boolean
  coupons: CouponChoice[]
  /**
   * Cents. For a presale with a deposit, `goodsDueNow` is the deposit, and `dueLater` the final payment with the
   * freight.
   */
  goodsDueNow: number
  postage: number
  coupon: number
  dueLater: number
}

export interface Checkout {
  /** 2: presale, 4: group buy, 0: any other order. */
  order_type: number
  /** 2: a remote service without delivery. */
  order_model: 0 | 2
  address?: UserAddress
  /** `finish`: ready to order. `outside`: a product can't be delivered to the address. */
  status: 'noAddress' | 'finish' | 'outside'
  shops: ShopCheckout[]
  coupons: CouponChoice[]
  /** Cents, except the number of points. */
  listTotal: number
  postage: number
  shopCoupon: number
  platformCoupon: number
  memberDiscount: number
  points: number
  usesPoints: boolean
  pay: number
}

/** Pickup places, by shop. */
const pickupPlaces: Record<number, PickupPlace> = {
  1: {
    mer_take_name: 'Orvane 杭州自提点',
    mer_take_address: '浙江省杭州市余杭区良睦路 1288 号 1 幢大堂',
    mer_take_phone: '0571-88220018',
    mer_take_time: '每天 09:00 - 20:00',
  },
  5: {
    mer_take_name: '唐师傅数码 华强北门店',
    mer_take_address: '广东省深圳市福田区华强北路 2006 号 3 楼 318 柜',
    mer_take_phone: '13692250167',
    mer_take_time: '每天 10:00 - 19:00',
  },
}

/** Provinces without delivery. */
export const undeliverableProvinces = ['台湾省', '香港特别行政区', '澳门特别行政区']
const highlandProvinces = ['西藏自治区', '新疆维吾尔自治区']

/** Besides the rules of the shop, water-cooled products can't be sent to the highlands. */
export function canBeDelivered(world: World, product: Product, { province }: UserAddress) {
  if (undeliverableProvinces.includes(province)) return false
  if (highlandProvinces.includes(province) && product.filterValues.散热 === '水冷') return false
  return freightFor(world, product, province) !== undefined
}

const sumBy = <Row>(rows: readonly Row[], amount: (row: Row) => number) =>
  rows.reduce((total, row) => total + amount(row), 0)

/** Distributes an amount by weight. The shares always add up to the amount. */
export function distributeAmount(amount: number, weights: readonly number[]) {
  const totalWeight = sumBy(weights, weight => weight)
  let previousWeight = 0
  let distributed = 0
  return weights.map(weight => {
    previousWeight += weight
    const share = (totalWeight ? Math.round((amount * previousWeight) / totalWeight) : 0) - distributed
    distributed += share
    return share
  })
}

const hasDeposit = ({ activity }: Product) => activity?.presale?.presell_type === 2

/** The amount due now for a line, in cents. */
const getAmountDueNow = ({ line, sku, price, product }: PricedLine) =>
  line.cart_num * (hasDeposit(product) ? sku.down_price! : price)

/**
 * The user's coupons for these lines. Of the selected coupons two can apply: the first one for the whole shop, and the
 * first one for some of its products.
 */
function getCouponChoices(
  world: World,
  uid: number,
  lines: PricedLine[],
  mer_id: number,
  selectedIds: readonly number[] = [],
): CouponChoice[] {
  const { offers, userCoupons } = couponsOf(world)
  const choices = userCoupons
    .filter(userCoupon => userCoupon.uid === uid && !userCoupon.used)
    .flatMap((one): CouponChoice[] => {
      const coupon = offers.find(({ coupon_id }) => coupon_id === one.coupon_id)!
      const matchingLines = lines.filter(({ product, bundle }) => !bundle && isCouponValidFor(world, coupon, product))
      if (coupon.mer_id !== mer_id || coupon.end_time <= world.now() || !matchingLines.length) return []
      return [
        {
          userCoupon: one,
          coupon,
          checked: false,
          disabled: sumBy(matchingLines, getAmountDueNow) < coupon.min_price || !canTakeCoupon(world, uid, coupon),
        },
      ]
    })
  const usedKinds = new Set<boolean>()
  for (const id of selectedIds) {
    const choice = choices.find(({ userCoupon: { coupon_user_id } }) => coupon_user_id === id)
    const isForSomeProducts = choice?.coupon.type === 2
    if (!choice || choice.disabled || usedKinds.has(isForSomeProducts)) continue
    choice.checked = true
    usedKinds.add(isForSomeProducts)
  }
  return choices.sort((one, other) => Number(one.disabled) - Number(other.disabled))
}

const sumDiscounts = (choices: CouponChoice[]) => sumBy(choices, ({ checked, coupon }) => (checked ? coupon.price : 0))

/** Calculates all prices of a checkout. Refuses products that aren't on sale. */
export function priceCheckout(world: World, uid: number, choices: CheckoutChoices): Checkout {
  const cartLines = cartOf(world, uid)
  const pricedLines = choices.cart_id.map(id => {
    const line =
      cartLines.find(({ cart_id }) => cart_id === id) ??
      refuse('这些商品已提交过订单或已移出购物车，请到“我的订单”查看')
    const pricedLine = priceLine(world, line)
    if (!pricedLine || !isOnSale(world, pricedLine.product))
      refuse(
        `“${productOf(world, line.product_id)?.store_name ?? '商品'}”${pricedLine ? getUnavailableReason(pricedLine.product) : '的这个规格已下架'}，请重新选择`,
      )
    return pricedLine
  })
  if (!pricedLines.length) refuse('请选择要购买的商品')
  return priceLines(world, uid, pricedLines, choices)
}

/** Whether the lines with delivery can be sent to the address. */
function getDeliveryStatus(shippedShops: ShopCheckout[], address?: UserAddress): Checkout['status'] {
  if (shippedShops.length && !address) return 'noAddress'
  return shippedShops.some(({ lines }) => lines.some(({ undelivered }) => undelivered)) ? 'outside' : 'finish'
}

/** What the shops of a checkout have in common. */
type CommonTerms = Pick<Checkout, 'order_type' | 'address'> & { isRemote: boolean; isDeposit: boolean }

/** Calculates one shop's part. `shopLines` are its products. */
function priceShop(
  world: World,
  uid: number,
  shopLines: PricedLine[],
  choices: CheckoutChoices,
  { order_type, address, isRemote, isDeposit }: CommonTerms,
): ShopCheckout {
  const { mer_id } = shopLines[0]!.product
  const take = isRemote || order_type ? undefined : pickupPlaces[mer_id]
  const lines = shopLines.map(line => ({
    ...line,
    undelivered: !isRemote && address !== undefined && !canBeDelivered(world, line.product, address),
    // Products of a flash sale can't be picked up. Shops without a pickup place don't need to say so.
    allow_take: !take || line.product.product_type === 0,
  }))
  const isPickup =
    take !== undefined && lines.every(({ allow_take }) => allow_take) && choices.pickupShopIds.includes(mer_id)
  const freights = shopLines.map(
    ({ product, line }) => freightFor(world, product, address?.province, line.cart_num) ?? 0,
  )
  // A shop charges only the highest freight of its products.
  const postage = isPickup || isRemote ? 0 : Math.max(...freights)
  const coupons = getCouponChoices(world, uid, shopLines, mer_id, choices.use_coupon[mer_id])
  const goodsDueNow = sumBy(shopLines, getAmountDueNow)
  const unpaidCents = sumBy(shopLines, ({ line, price }) => line.cart_num * price) - goodsDueNow
  return {
    mer_id,
    lines,
    take,
    isPickup,
    coupons,
    goodsDueNow,
    postage,
    coupon: Math.min(sumDiscounts(coupons), goodsDueNow - 1), // at least one cent has to be paid
    dueLater: isDeposit ? unpaidCents + postage : 0,
  }
}

/** Like `priceCheckout`, for lines whose unit prices are known. The seed's orders use it, too. */
export function priceLines(world: World, uid: number, pricedLines: PricedLine[], choices: CheckoutChoices): Checkout {
  // 2: presale, 4: group buy.
  const separateLine = pricedLines.find(({ product }) => product.product_type === 2 || product.product_type === 4)
  if (separateLine && pricedLines.length > 1) refuse('预售和拼团商品需要单独购买')
  const isRemote = pricedLines.every(({ product }) => product.is_remote)
  if (!isRemote && pricedLines.some(({ product }) => product.is_remote)) refuse('远程服务需要单独购买')

  const order_type = separateLine?.product.product_type ?? 0
  const address = addressesOf(world, uid).find(({ address_id }) => address_id === choices.address_id)
  const isDeposit = separateLine !== undefined && hasDeposit(separateLine.product)

  const shopIds = [...new Set(pricedLines.map(({ product }) => product.mer_id))]
  const shops = shopIds.map(mer_id => {
    const shopLines = pricedLines.filter(({ product }) => product.mer_id === mer_id)
    return priceShop(world, uid, shopLines, choices, { order_type, address, isRemote, isDeposit })
  })

  // Only the last selected coupon of the platform applies.
  const coupons = getCouponChoices(world, uid, pricedLines, 0, (choices.use_coupon[0] ?? []).slice(-1))
  const shopCoupon = sumBy(shops, ({ coupon }) => coupon)
  const goods = sumBy(shops, shop => shop.goodsDueNow) - shopCoupon
  const platformCoupon = Math.min(sumDiscounts(coupons), goods - 1)
  // Points pay for a tenth of the goods at most.
  const maxPoints = order_type ? 0 : Math.floor((goods - platformCoupon) / 10 / POINT_CENTS)
  const points = Math.min(walletOf(world, uid).points, maxPoints)
  const usesPoints = choices.use_integral && points > 0
  const postage = isDeposit ? 0 : sumBy(shops, shop => shop.postage)
  const memberDiscount = sumBy(pricedLines, ({ isMemberPrice, sku, price, line }) =>
    isMemberPrice ? (sku.price - price) * line.cart_num : 0,
  )

  const shippedShops = isRemote ? [] : shops.filter(({ isPickup }) => !isPickup)
  return {
    order_type,
    order_model: isRemote ? 2 : 0,
    address,
    status: getDeliveryStatus(shippedShops, address),
    shops,
    coupons,
    listTotal: sumBy(pricedLines, ({ line, price }) => line.cart_num * price) + memberDiscount,
    postage,
    shopCoupon,
    platformCoupon,
    memberDiscount,
    points,
    usesPoints,
    pay: goods - platformCoupon - (usesPoints ? points * POINT_CENTS : 0) + postage,
  }
}
