/*
 * Lists, counts and changes the lines of a user's cart. A stored line holds ids and a quantity,
 * while its price and stock come from `priceLine` on each read, so a line can become invalid
 * without being changed. Additions and changes first pass `findSku`, which refuses what isn't on
 * sale, and then `checkCount`; bundles have a stock check of their own. Products that are bought
 * directly are stored as lines too, but marked with `is_new` and kept out of the visible cart.
 */
import type { CartInvalidLine, CartLine as CartLineRecord, CartList } from '@/api/cart'
import { createRoutes, refuse, reply } from './routes'
import type { World } from './world'
import { addCartLine, cartOf, priceLine, removeCartLines } from './world/cart'
import type { PricedLine } from './world/cart'
import { couponsOf } from './world/coupons'
import { goodsOf, isOnSale, productOf, formatYuan, skuOf, getUnavailableReason } from './world/goods'
import type { Product, Sku } from './world/goods'

export const routes = createRoutes()

/** Returns the quantity, or refuses it with a reason. */
function checkCount(count: unknown, { store_name, once_min_count: min, once_max_count: max }: Product, { stock }: Sku) {
  // Accepts numeric strings too. Anything else becomes NaN, or a number that the next check
  // refuses unless it's a positive integer.
  const quantity = Number(count)
  if (!Number.isInteger(quantity) || quantity < 1) refuse('购买数量不正确')
  // Comes before the comparison with the stock, which would otherwise report that 0 are left.
  if (!stock) refuse(`“${store_name}”已售罄`)
  if (quantity > stock) refuse(`库存不足，只剩${stock}件`)
  // The limits apply only if both are set. With 2 and 5, quantities of 1 and 6 are refused; with 2
  // and 0, neither is.
  const isLimited = min > 0 && max > 0
  if (isLimited && quantity < min) refuse(`${min}件起购`)
  if (isLimited && quantity > max) refuse(`最多购买${max}件`)
  return quantity
}

/**
 * Finds a product that is on sale and its variant. For an unknown variant, the reason depends on
 * whether the request named one.
 */
function findSku(world: World, product_id: unknown, unique: unknown) {
  const product = productOf(world, product_id)
  if (!product || !isOnSale(world, product))
    refuse(getUnavailableReason(product) === '已下架' ? '商品已下架' : '活动已结束')
  return { product, sku: skuOf(product, unique) ?? refuse(unique ? '这个规格已下架，请重新选择' : '请选择商品规格') }
}

/** Without products that the user buys directly. */
const getCartLines = (world: World, uid: number) => cartOf(world, uid).filter(line => !line.is_new)

/**
 * `numAdd` compares with `>=`, because the stock may have dropped below the quantity since the
 * line was added.
 */
function toCartLine({ line, product, sku, price, isMemberPrice }: PricedLine): CartLineRecord {
  const { product_id, product_type, activity, image, store_name, once_min_count, once_max_count } = product
  const { cart_id, cart_num } = line
  return {
    cart_id,
    product_id,
    cart_num,
    // True means that the quantity can't be decreased or increased.
    numSub: cart_num <= 1,
    numAdd: cart_num >= sku.stock,
    product: {
      product_id,
      product_type,
      activity_id: activity?.activity_id ?? 0,
      image,
      store_name,
      once_min_count,
      once_max_count,
    },
    productAttr: {
      unique: sku.unique,
      image: sku.image,
      sku: sku.values.join(' / '),
      price: formatYuan(price),
      stock: sku.stock,
      show_svip_price: isMemberPrice,
    },
  }
}

/**
 * Accepts undefined, so that callers can pass the result of `priceLine` directly. The list and the
 * count share this rule, and so agree on which lines are valid.
 */
const canBeBought = (world: World, priced: PricedLine | undefined) =>
  priced !== undefined && isOnSale(world, priced.product) && priced.sku.stock > 0

routes.get<CartList>('cart/lst', ({ world, user }) => {
  // A Map keeps the order of insertion, so shops appear in the order of their first valid line.
  const groups = new Map<number, CartList['valid'][number]>()
  const invalidLines: CartInvalidLine[] = []
  for (const line of getCartLines(world, user.uid)) {
    const pricedLine = priceLine(world, line)
    // `canBeBought` already refuses undefined, but returns a plain boolean. The first condition
    // tells TypeScript that `pricedLine` exists below.
    if (!pricedLine || !canBeBought(world, pricedLine)) {
      const product = productOf(world, line.product_id) // still exists if only the variant was deleted
      invalidLines.push({
        cart_id: line.cart_id,
        product_id: line.product_id,
        ...(product && { product: { image: product.image, store_name: product.store_name } }),
        ...(pricedLine && { productAttr: { image: pricedLine.sku.image } }),
      })
      continue
    }
    const { mer_id } = pricedLine.product
    if (!groups.has(mer_id)) {
      // Despite its name, this is a number: how many of the shop's coupon offers are still
      // available and haven't ended. It's computed once per shop.
      const hasCoupon = couponsOf(world).offers.filter(
        offer => offer.mer_id === mer_id && offer.left > 0 && offer.end_time > world.now(),
      ).length
      groups.set(mer_id, { mer_id, mer_name: world.merchants.get(mer_id)!.mer_name, hasCoupon, list: [] })
    }
    groups.get(mer_id)!.list.push(toCartLine(pricedLine))
  }
  return { valid: [...groups.values()], invalid: invalidLines }
})

// Counts lines, not pieces: a line with a quantity of 3 adds 1.
routes.get<{ count: number }>('cart/count', ({ world, user }) => ({
  count: getCartLines(world, user.uid).filter(line => canBeBought(world, priceLine(world, line))).length,
}))

routes.post<{ cart_id: number }>('cart/add', ({ world, user, body }) => {
  const { product, sku } = findSku(world, body.product_id, body.unique)
  const { product_id, activity } = product
  const { uid } = user
  const buysDirectly = Number(body.is_new) === 1
  // A direct purchase gets a line of its own, so its quantity isn't added to what is already in
  // the cart.
  const existingLine = buysDirectly
    ? undefined
    : getCartLines(world, uid).find(line => line.product_id === product_id && line.unique === sku.unique)
  // Checks the total. With 2 in the cart, 3 more and a stock of 4, it refuses 5, and the line
  // keeps its 2.
  const cart_num = checkCount(Number(body.cart_num) + (existingLine?.cart_num ?? 0), product, sku)
  if (existingLine) {
    existingLine.cart_num = cart_num
    return { cart_id: existingLine.cart_id }
  }
  const teamId = Number(body.team_id) || 0 // 0: no team yet
  if (teamId) {
    const team = activity?.groupBuy?.teams.find(({ team_id }) => team_id === teamId)
    // If a team was found, `activity` and `groupBuy` exist, which is why `!` is correct here.
    if (!team || team.stop_time <= world.now() || team.uids.length >= activity!.groupBuy!.people)
      refuse('该团已结束，可以自己开团')
    if (team.uids.includes(uid)) refuse('你已经在这个团里了')
  }
  const { cart_id } = addCartLine(world, {
    uid,
    product_id,
    unique: sku.unique,
    cart_num,
    is_new: buysDirectly ? 1 : 0,
    ...(activity?.groupBuy && { team_id: teamId }),
  })
  return { cart_id }
})

routes.post<{ cart_id: number[] }>('cart/bundle', ({ world, user, body }) => {
  const bundle =
    goodsOf(world).bundles.find(({ discount_id }) => discount_id === Number(body.discount_id)) ?? refuse('套餐不存在')
  // Without a `stop_time`, the bundle has no end.
  if (bundle.stop_time && bundle.stop_time <= world.now()) refuse('套餐已结束')
  if (bundle.is_limit && bundle.limit_num <= 0) refuse('套餐已售罄')
  const requestedProducts: unknown[] = Array.isArray(body.products) ? body.products : []
  const lines = requestedProducts.map(requested => {
    // `Object` turns null and undefined into an empty object, which can be destructured. Its
    // missing product id then fails the next check.
    const { product_id, unique } = Object(requested) as Record<string, unknown>
    if (!bundle.items.some(item => item.product_id === Number(product_id))) refuse('套餐里没有这件商品')
    const item = findSku(world, product_id, unique)
    // Each product of a bundle is added once, so any stock is enough.
    if (!item.sku.stock) refuse(`“${item.product.store_name}”已售罄`)
    return item
  })
  if (!lines.length) refuse('请选择套餐商品')
  // `type` 1: the first product of the bundle is mandatory.
  if (bundle.type === 1 && !lines.some(({ product }) => product.product_id === bundle.items[0]!.product_id))
    refuse('套餐主商品不能取消')
  // Adds lines only after all checks, so that a refused request leaves none behind. `is_new` keeps
  // them out of the visible cart, and `discount_id` links them to the bundle.
  return {
    cart_id: lines.map(
      ({ product: { product_id }, sku: { unique } }) =>
        addCartLine(world, {
          uid: user.uid,
          product_id,
          unique,
          cart_num: 1,
          is_new: 1,
          discount_id: bundle.discount_id,
        }).cart_id,
    ),
  }
})

routes.post<CartLineRecord>('cart/change/:id', ({ world, user, params, body }) => {
  const line =
    getCartLines(world, user.uid).find(({ cart_id }) => cart_id === Number(params.id)) ?? refuse('购物车里没有这件商品')
  // A field that is missing from the request keeps its current value, so the app can change the
  // variant or the quantity alone.
  const { product, sku } = findSku(world, line.product_id, body.unique ?? line.unique)
  const cart_num = checkCount(body.cart_num ?? line.cart_num, product, sku)
  // If the cart already contains this variant, merges both lines.
  const duplicate = getCartLines(world, user.uid).find(
    other => other !== line && other.product_id === line.product_id && other.unique === sku.unique,
  )
  if (duplicate) removeCartLines(world, user.uid, [duplicate.cart_id])
  // Merging reduces the quantity to what is possible instead of refusing it: 3 and 4 with a stock
  // of 5 become 5. A maximum of 0 means no limit, hence `Infinity`.
  const mergedCount = Math.min(cart_num + (duplicate?.cart_num ?? 0), sku.stock, product.once_max_count || Infinity)
  // The changed line keeps its `cart_id`; the duplicate is the one that disappears.
  Object.assign(line, { unique: sku.unique, cart_num: duplicate ? mergedCount : cart_num })
  // `findSku` has just found the product and the variant, so the line can be priced.
  return toCartLine(priceLine(world, line)!)
})

routes.post('cart/delete', ({ world, user, body }) => {
  // Without an array of ids, nothing is removed, and the reply is still a success.
  removeCartLines(world, user.uid, (Array.isArray(body.cart_id) ? body.cart_id : []).map(Number))
  return reply('删除成功')
})
