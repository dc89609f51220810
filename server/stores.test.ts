import { afterEach, beforeEach, expect, test } from 'vitest'
import type { OwnSku } from '@/api/goodsAdmin'
import { routes as goodsAdmin } from './goodsAdmin'
import { startServer } from './index'
import type { LocalServer } from './index'
import type { Fields } from './routes'
import { addressesOf } from './world/addresses'
import { applicationsOf, approve } from './world/applications'
import { freightFor } from './world/freight'
import { goodsOf, takeStock } from './world/goods'
import { ownGoodsOf } from './world/ownGoods'

let server: LocalServer
beforeEach(async () => { server = await startServer({ quiet: true }) })
afterEach(() => server.close())

/** Returns a function that sends requests as this user, or as a visitor. */
function as(name?: string) {
  const token = name && server.world.signIn(server.world.person(name)).token
  return async (path: string, body?: object, method = body ? 'POST' : 'GET') => {
    const response = await fetch(`${server.url}/api/${path}`, {
      method,
      headers: { 'content-type': 'application/json', ...token && { 'X-Token': `Bearer ${token}` } },
      body: method === 'GET' ? undefined : JSON.stringify(body),
    })
    return await response.json() as { status: number, message: string, data: Fields }
  }
}

const find = (name: string) => [...goodsOf(server.world).products.values()].find(({ store_name }) => store_name.startsWith(name))!

test('nobody but its owner gets at a shop\'s goods, classes and templates', async () => {
  const before = JSON.stringify([...goodsOf(server.world).products.values()])
  for (const { method, path } of goodsAdmin.calls) {
    const address = path.replace(':mer', '7').replace(':id', String(find('DDR5 RECC').product_id))
    expect(await as('陈屿')(address, {}, method), path).toMatchObject({ status: 400, message: '只有店主可以管理这家店铺' })
    expect(await as()(address, {}, method), path).toMatchObject({ status: 410000 })
  }
  // Owners can't read products of other shops, either.
  expect(await as('何以川')(`merchant/7/product/detail/${find('EPYC 9654').product_id}`)).toMatchObject({ message: '商品不存在' })
  expect(JSON.stringify([...goodsOf(server.world).products.values()])).toBe(before)
})

test('what is off the shelf, in the bin or only in the gift bag isn\'t found in the mall', async () => {
  const owner = as('何以川')
  const { product_id } = find('DDR5 RECC')
  const isFound = async () => JSON.stringify(await as()('product/spu/lst?keyword=DDR5%20RECC&mer_id=7')).includes(`"product_id":${product_id}`)
  const change = (act: string, body = {}) => owner(`merchant/7/product/${act}/${product_id}`, body)
  expect(await isFound()).toBe(true)
  expect(await change('recycle')).toMatchObject({ message: '请先下架商品' })
  await change('status', { is_show: 0 })
  expect(await isFound()).toBe(false)
  await change('recycle')
  expect(await change('status', { is_show: 1 })).toMatchObject({ message: '请先从回收站恢复商品' })
  await change('restore')
  await change('status', { is_show: 1 })
  expect(await isFound()).toBe(true)

  const { data } = await owner(`merchant/7/product/detail/${product_id}`)
  await change('update', { ...data, is_gift_bag: 1 })
  expect(await isFound()).toBe(false)
})

test('a changed product keeps what isn\'t sent, what is in carts, and what was sold meanwhile, also when the change comes twice', async () => {
  const card = find('RTX 4090 24G 涡轮双宽')
  const { unique, svip_price } = card.skus[0]!
  const owner = as('陈屿')
  const { data } = await owner(`merchant/3/product/detail/${card.product_id}`)
  const [{ values, stock, sales }, ...others] = data.skus as [OwnSku, ...OwnSku[]]
  takeStock(server.world, [{ product_id: card.product_id, unique, count: 2 }])
  const change = { skus: [{ values, price: '19000', stock: stock + 10, sales }] }
  for (let time = 0; time < 2; time += 1) await owner(`merchant/3/product/update/${card.product_id}`, change)
  const [kept] = card.skus
  expect(svip_price).toBeGreaterThan(1_900_000)
  expect(kept).toMatchObject({ unique, price: 1_900_000, stock: stock + 8 })
  expect(kept!.svip_price).toBeUndefined()
  expect(kept!.ot_price).toBeGreaterThan(kept!.price)
  expect((await owner(`merchant/3/product/detail/${card.product_id}`)).data).toMatchObject({ store_name: data.store_name, skus: [{}, ...others] })
})

test('freight by pieces, free provinces, and where nothing is sent', () => {
  const { world } = server
  const workstation = find('双卡塔式工作站')
  ownGoodsOf(world, workstation).temp_id = 2
  const cost = (province?: string, count?: number) => freightFor(world, workstation, province, count)
  expect(cost()).toBe(18_000)
  expect(cost('上海市', 3)).toBe(42_000)
  expect(cost('浙江省', 3)).toBe(0)
  expect(cost('西藏自治区')).toBeUndefined()
})

test('a product\'s page tells the freight to the buyer\'s own address, and lists call free what is free for everybody', async () => {
  const { product_id } = find('DDR5 RECC 服务器内存条')
  const read = async (name?: string) => (await as(name)(`product/detail/${product_id}`)).data
  expect(await read()).toMatchObject({ is_free_shipping: 0, postage_province: '' })
  expect(await read('何以川')).toMatchObject({ is_free_shipping: 0, postage: '0.00', postage_province: '浙江省' })
  const [usual] = addressesOf(server.world, 7)
  usual!.province = '新疆维吾尔自治区'
  expect(await read('何以川')).toMatchObject({ postage: '60.00', postage_province: '新疆维吾尔自治区', undelivered: false })
})

test('an approved applicant owns a shop', async () => {
  const { world } = server
  const application = applicationsOf(world).find(({ status }) => status === 0)!
  approve(world, application)
  const owner = as('何以川')
  expect(await owner(`merchant/${application.mer_id}/product/lst`)).toMatchObject({ status: 200, data: { count: 0 } })
  expect(await as()(`store/detail/${application.mer_id}`)).toMatchObject({ data: { mer_name: '以川网络设备店', type_name: '企业入驻', product_count: 0 } })
  expect(JSON.stringify(await owner('store/application/lst'))).not.toContain('330106199208150037')
  expect(await as('陈屿')(`store/application/detail/${application.mer_intention_id}`)).toMatchObject({ message: '申请不存在' })
})
