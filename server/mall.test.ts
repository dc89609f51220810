/*
 * Runs the stock and cart functions against seed data, with a new `World` in each test so that
 * stock taken in one can't affect the other. Products are looked up by the start of their name,
 * and their first SKU is used, so the expected numbers must follow the seed data.
 */
import { expect, test } from 'vitest'
import { World } from './world'
import { addCartLine, cartOf, priceLine, removeCartLines } from './world/cart'
import { goodsOf, returnStock, takeStock } from './world/goods'

const findProduct = (world: World, name: string) =>
  [...goodsOf(world).products.values()].find(({ store_name }) => store_name.startsWith(name))!

test('takes stock for all lines of an order or for none', () => {
  const world = new World()
  const card = findProduct(world, 'RTX 5090')
  const memory = findProduct(world, 'DDR5 96G')
  const toStockItem = (product: typeof card, count: number) => ({
    product_id: product.product_id,
    unique: product.skus[0]!.unique,
    count,
  })
  const getStocks = () => [card, memory].map(({ skus }) => skus[0]!.stock)

  // The two card lines fit one by one but need 5 + 5 = 10 of 9 together, so the lines of one SKU
  // must be added up. The memory line, which fits, comes first to show that nothing is taken
  // before all lines are checked.
  expect(() => takeStock(world, [toStockItem(memory, 48), toStockItem(card, 5), toStockItem(card, 5)])).toThrow(
    '只剩9件',
  )
  expect(getStocks()).toEqual([9, 48]) // as in the seed data
  takeStock(world, [toStockItem(memory, 48), toStockItem(card, 9)])
  expect(getStocks()).toEqual([0, 0])
  // With no stock left, the error says "sold out" instead of giving a count.
  expect(() => takeStock(world, [toStockItem(memory, 1)])).toThrow('已售罄')
  returnStock(world, [toStockItem(memory, 48)])
  expect(getStocks()).toEqual([0, 48])
  const removedProduct = findProduct(world, 'ConnectX-7 400G 单口网卡 工程')
  expect(() => takeStock(world, [toStockItem(removedProduct, 1)])).toThrow('已下架')
})

test("cart lines have the buyer's price, for paying members and in bundles, and other users can't remove them", () => {
  const world = new World()
  const card = findProduct(world, 'RTX 4090 24G 涡轮')
  const addLine = (uid: number, more = {}) =>
    priceLine(
      world,
      addCartLine(world, {
        uid,
        product_id: card.product_id,
        unique: card.skus[0]!.unique,
        cart_num: 1,
        is_new: 1,
        ...more,
      }),
    )!
  const [user, payingMember] = [7, 9]
  // Prices of the seed data, in cents. In bundle 1, the card costs as much as for members.
  expect({
    usual: addLine(user).price,
    member: addLine(payingMember).price,
    bundled: addLine(payingMember, { discount_id: 1 }).price,
  }).toEqual({ usual: 1_980_000, member: 1_950_000, bundled: 1_950_000 })

  // Passing another user's cart ids must not throw, but must leave that user's lines in place.
  const cartIds = cartOf(world, user).map(({ cart_id }) => cart_id)
  removeCartLines(world, payingMember, cartIds)
  expect(cartOf(world, user)).toHaveLength(cartIds.length)
})
