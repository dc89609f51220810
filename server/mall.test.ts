import { expect, test } from 'vitest'
import { World } from './world'
import { addCartLine, cartOf, priceLine, removeCartLines } from './world/cart'
import { goodsOf, returnStock, takeStock } from './world/goods'

const find = (world: World, name: string) => [...goodsOf(world).products.values()].find(({ store_name }) => store_name.startsWith(name))!

test('stock is taken for all lines of an order or for none', () => {
  const world = new World()
  const card = find(world, 'RTX 5090')
  const memory = find(world, 'DDR5 96G')
  const want = (product: typeof card, count: number) => ({ product_id: product.product_id, unique: product.skus[0]!.unique, count })
  const stocks = () => [card, memory].map(({ skus }) => skus[0]!.stock)

  expect(() => takeStock(world, [want(memory, 48), want(card, 5), want(card, 5)])).toThrow('只剩9件')
  expect(stocks()).toEqual([9, 48])
  takeStock(world, [want(memory, 48), want(card, 9)])
  expect(stocks()).toEqual([0, 0])
  expect(() => takeStock(world, [want(memory, 1)])).toThrow('已售罄')
  returnStock(world, [want(memory, 48)])
  expect(stocks()).toEqual([0, 48])
  expect(() => takeStock(world, [want(find(world, 'ConnectX-7 400G 单口网卡 工程'), 1)])).toThrow('已下架')
})

test('a line costs what its buyer pays: as a member of the mall, or in a bundle', () => {
  const world = new World()
  const card = find(world, 'RTX 4090 24G 涡轮')
  const line = (uid: number, more = {}) => priceLine(world, addCartLine(world, { uid, product_id: card.product_id, unique: card.skus[0]!.unique, cart_num: 1, is_new: 1, ...more }))!
  expect({ usual: line(7).price, member: line(9).price, bundled: line(9, { discount_id: 1 }).price }).toEqual({ usual: 1_980_000, member: 1_950_000, bundled: 1_950_000 })

  const mine = cartOf(world, 7).map(({ cart_id }) => cart_id)
  removeCartLines(world, 9, mine)
  expect(cartOf(world, 7)).toHaveLength(mine.length)
})
