import type { CartInvalidLine, CartLine as SentLine, CartList } from '@/api/cart'
import { createRoutes, refuse, reply } from './routes'
import type { World } from './world'
import { addCartLine, cartOf, priceLine, removeCartLines } from './world/cart'
import type { PricedLine } from './world/cart'
import { couponsOf } from './world/coupons'
import { goodsOf, isSold, productOf, shopPrice, skuOf, whyGone } from './world/goods'
import type { Product, Sku } from './world/goods'

export const routes = createRoutes()

/** Returns the quantity, or refuses it with a reason. */
function checkCount(count: unknown, { store_name, once_min_count: least, once_max_count: most }: Product, { stock }: Sku) {
  const wanted = Number(count)
  if (!Number.isInteger(wanted) || wanted < 1) refuse('购买数量不正确')
  if (!stock) refuse(`“${store_name}”已售罄`)
  if (wanted > stock) refuse(`库存不足，只剩${stock}件`)
  const isLimited = least > 0 && most > 0
  if (isLimited && wanted < least) refuse(`${least}件起购`)
  if (isLimited && wanted > most) refuse(`最多购买${most}件`)
  return wanted
}

function findSku(world: World, product_id: unknown, unique: unknown) {
  const product = productOf(world, product_id)
  if (!product || !isSold(world, product)) refuse(whyGone(product) === '已下架' ? '商品已下架' : '活动已结束')
  return { product, sku: skuOf(product, unique) ?? refuse(unique ? '这个规格已下架，请重新选择' : '请选择商品规格') }
}

const listed = (world: World, uid: number) => cartOf(world, uid).filter(line => !line.is_new)

function toLine({ line, product, sku, price, isMemberPrice }: PricedLine): SentLine {
  const { product_id, product_type, activity, image, store_name, once_min_count, once_max_count } = product
  const { cart_id, cart_num } = line
  return {
    cart_id,
    product_id,
    cart_num,
    numSub: cart_num <= 1,
    numAdd: cart_num >= sku.stock,
    product: { product_id, product_type, activity_id: activity?.activity_id ?? 0, image, store_name, once_min_count, once_max_count },
    productAttr: { unique: sku.unique, image: sku.image, sku: sku.values.join(' / '), price: shopPrice(price), stock: sku.stock, show_svip_price: isMemberPrice },
  }
}

const canBeBought = (world: World, priced: PricedLine | undefined) => priced !== undefined && isSold(world, priced.product) && priced.sku.stock > 0

routes.get<CartList>('cart/lst', ({ world, user }) => {
  const groups = new Map<number, CartList['valid'][number]>()
  const invalid: CartInvalidLine[] = []
  for (const line of listed(world, user.uid)) {
    const priced = priceLine(world, line)
    if (!priced || !canBeBought(world, priced)) {
      const product = productOf(world, line.product_id) // other variants may still exist
      invalid.push({
        cart_id: line.cart_id,
        product_id: line.product_id,
        ...product && { product: { image: product.image, store_name: product.store_name } },
        ...priced && { productAttr: { image: priced.sku.image } },
      })
      continue
    }
    const { mer_id } = priced.product
    if (!groups.has(mer_id)) {
      const hasCoupon = couponsOf(world).offers.filter(offer => offer.mer_id === mer_id && offer.left > 0 && offer.end_time > world.now()).length
      groups.set(mer_id, { mer_id, mer_name: world.merchants.get(mer_id)!.mer_name, hasCoupon, list: [] })
    }
    groups.get(mer_id)!.list.push(toLine(priced))
  }
  return { valid: [...groups.values()], invalid }
})

routes.get<{ count: number }>('cart/count', ({ world, user }) => ({ count: listed(world, user.uid).filter(line => canBeBought(world, priceLine(world, line))).length }))

routes.post<{ cart_id: number }>('cart/add', ({ world, user, body }) => {
  const { product, sku } = findSku(world, body.product_id, body.unique)
  const { product_id, activity } = product
  const { uid } = user
  const isNew = Number(body.is_new) === 1
  const there = isNew ? undefined : listed(world, uid).find(line => line.product_id === product_id && line.unique === sku.unique)
  const cart_num = checkCount(Number(body.cart_num) + (there?.cart_num ?? 0), product, sku)
  if (there) {
    there.cart_num = cart_num
    return { cart_id: there.cart_id }
  }
  const team = Number(body.team_id) || 0
  if (team) {
    const joined = activity?.groupBuy?.teams.find(({ team_id }) => team_id === team)
    if (!joined || joined.stop_time <= world.now() || joined.uids.length >= activity!.groupBuy!.people) refuse('该团已结束，可以自己开团')
    if (joined.uids.includes(uid)) refuse('你已经在这个团里了')
  }
  const { cart_id } = addCartLine(world, { uid, product_id, unique: sku.unique, cart_num, is_new: isNew ? 1 : 0, ...activity?.groupBuy && { team_id: team } })
  return { cart_id }
})

routes.post<{ cart_id: number[] }>('cart/bundle', ({ world, user, body }) => {
  const bundle = goodsOf(world).bundles.find(({ discount_id }) => discount_id === Number(body.discount_id)) ?? refuse('套餐不存在')
  if (bundle.stop_time && bundle.stop_time <= world.now()) refuse('套餐已结束')
  if (bundle.is_limit && bundle.limit_num <= 0) refuse('套餐已售罄')
  const wanted: unknown[] = Array.isArray(body.products) ? body.products : []
  const lines = wanted.map((one) => {
    const { product_id, unique } = Object(one) as Record<string, unknown>
    if (!bundle.items.some(item => item.product_id === Number(product_id))) refuse('套餐里没有这件商品')
    const found = findSku(world, product_id, unique)
    if (!found.sku.stock) refuse(`“${found.product.store_name}”已售罄`)
    return found
  })
  if (!lines.length) refuse('请选择套餐商品')
  if (bundle.type === 1 && !lines.some(({ product }) => product.product_id === bundle.items[0]!.product_id)) refuse('套餐主商品不能取消')
  return {
    cart_id: lines.map(({ product: { product_id }, sku: { unique } }) =>
      addCartLine(world, { uid: user.uid, product_id, unique, cart_num: 1, is_new: 1, discount_id: bundle.discount_id }).cart_id),
  }
})

routes.post<SentLine>('cart/change/:id', ({ world, user, params, body }) => {
  const line = listed(world, user.uid).find(({ cart_id }) => cart_id === Number(params.id)) ?? refuse('购物车里没有这件商品')
  const { product, sku } = findSku(world, line.product_id, body.unique ?? line.unique)
  const cart_num = checkCount(body.cart_num ?? line.cart_num, product, sku)
  // If the cart already contains this variant, merges both lines.
  const same = listed(world, user.uid).find(other => other !== line && other.product_id === line.product_id && other.unique === sku.unique)
  if (same) removeCartLines(world, user.uid, [same.cart_id])
  Object.assign(line, { unique: sku.unique, cart_num: same ? Math.min(cart_num + same.cart_num, sku.stock, product.once_max_count || Infinity) : cart_num })
  return toLine(priceLine(world, line)!)
})

routes.post('cart/delete', ({ world, user, body }) => {
  removeCartLines(world, user.uid, (Array.isArray(body.cart_id) ? body.cart_id : []).map(Number))
  return reply('删除成功')
})
