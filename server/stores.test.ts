/*
 * Tests the shop owner's product management, freight and merchant applications against a running
 * server. Each test gets its own server, sends requests through `clientFor` as a user or a
 * visitor, and reads or changes `server.world` directly where a request would be slow or
 * impossible. Objects taken from the world are the stored ones, so assertions on them show what
 * the requests really changed.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { MerchantSku } from '@/api/goodsAdmin'
import { createTestClient } from './createTestClient'
import { routes as goodsAdmin } from './goodsAdmin'
import { startServer } from './index'
import type { LocalServer } from './index'
import { addressesOf } from './world/addresses'
import { applicationsOf, approveApplication } from './world/applications'
import { freightFor } from './world/freight'
import { goodsOf, takeStock } from './world/goods'
import { merchantFieldsOf } from './world/merchantFields'

let server: LocalServer
beforeEach(async () => {
  server = await startServer({ quiet: true })
})
afterEach(() => server.close())

/** Returns a function that sends requests as this user, or as a visitor. */
function clientFor(name?: string) {
  // Without a name, no token is passed, so the requests come from a visitor.
  const call = createTestClient(server, name && server.world.signIn(server.world.person(name)).token)
  // A body turns the request into a POST unless a method is given.
  return (path: string, body?: object, method = body ? 'POST' : 'GET') => call(method, path, body)
}

/**
 * Takes the first product whose name starts with the text, so the prefix must be specific enough
 * to tell similar products apart.
 */
const findProduct = (name: string) =>
  [...goodsOf(server.world).products.values()].find(({ store_name }) => store_name.startsWith(name))!

test("refuses everyone but the owner access to a shop's products, categories and templates", async () => {
  // A refusal alone doesn't prove that nothing happened, so the products are compared with this
  // snapshot at the end.
  const productsBefore = JSON.stringify([...goodsOf(server.world).products.values()])
  // Shop 7 belongs to 何以川.
  for (const { method, path } of goodsAdmin.endpoints) {
    // Walks the registered endpoints instead of a fixed list, so a route added to this family is
    // covered without a change here. Paths without `:id` stay as they are.
    const requestPath = path.replace(':mer', '7').replace(':id', String(findProduct('DDR5 RECC').product_id))
    expect(await clientFor('陈屿')(requestPath, {}, method), path).toMatchObject({
      status: 400,
      message: '只有店主可以管理这家店铺',
    })
    expect(await clientFor()(requestPath, {}, method), path).toMatchObject({ status: 410000 }) // not signed in
  }
  // Owners can't read products of other shops, either.
  expect(await clientFor('何以川')(`merchant/7/product/detail/${findProduct('EPYC 9654').product_id}`)).toMatchObject({
    message: '商品不存在',
  })
  expect(JSON.stringify([...goodsOf(server.world).products.values()])).toBe(productsBefore)
})

test('the mall lists neither gift bags nor products that are off the shelf or in the recycle bin', async () => {
  const owner = clientFor('何以川')
  const { product_id } = findProduct('DDR5 RECC')
  // Searches the raw reply as a visitor. The comma after the id is needed: without it, id 12 would
  // also match 123.
  const isInMall = async () =>
    JSON.stringify(await clientFor()('product/spu/lst?keyword=DDR5%20RECC&mer_id=7')).includes(
      `"product_id":${product_id}`,
    )
  const changeProduct = (action: string, body = {}) => owner(`merchant/7/product/${action}/${product_id}`, body)
  expect(await isInMall()).toBe(true)
  // The order matters: a product must leave the shelf before it can be recycled, and be restored
  // before it can return to the shelf.
  expect(await changeProduct('recycle')).toMatchObject({ message: '请先下架商品' })
  await changeProduct('status', { is_show: 0 })
  expect(await isInMall()).toBe(false)
  await changeProduct('recycle')
  expect(await changeProduct('status', { is_show: 1 })).toMatchObject({ message: '请先从回收站恢复商品' })
  await changeProduct('restore')
  await changeProduct('status', { is_show: 1 })
  expect(await isInMall()).toBe(true)

  const { data } = await owner(`merchant/7/product/detail/${product_id}`)
  // Sends the complete details back with one changed field, while the product is on the shelf, so
  // only the gift bag flag can explain its absence.
  await changeProduct('update', { ...data, is_gift_bag: 1 })
  expect(await isInMall()).toBe(false)
})

test('editing a product keeps fields that the request leaves out and the ids of variants, and subtracts what was sold meanwhile, even if the request is repeated', async () => {
  const product = findProduct('RTX 4090 24G 涡轮双宽')
  const { unique, svip_price } = product.skus[0]!
  const owner = clientFor('陈屿')
  const { data } = await owner(`merchant/3/product/detail/${product.product_id}`)
  const [{ values, stock, sales }, ...others] = data.skus as [MerchantSku, ...MerchantSku[]]
  // Two pieces are sold after the owner loaded the form, so the `stock` and `sales` that the form
  // sends are outdated.
  takeStock(server.world, [{ product_id: product.product_id, unique, count: 2 }])
  const change = { skus: [{ values, price: '19000', stock: stock + 10, sales }] }
  // Both rounds send the same outdated numbers. The owner wants 10 more and 2 were sold, so the
  // stock must end at `stock + 8`; subtracting the sale in each round would give `stock + 6`.
  for (let time = 0; time < 2; time += 1) await owner(`merchant/3/product/update/${product.product_id}`, change)
  const [changedSku] = product.skus
  // Checks the precondition for the dropped `svip_price`. Stored prices are in hundredths of a
  // yuan, so '19000' becomes 1,900,000.
  expect(svip_price).toBeGreaterThan(1_900_000)
  expect(changedSku).toMatchObject({ unique, price: 1_900_000, stock: stock + 8 })
  expect(changedSku!.svip_price).toBeUndefined() // it was higher than the new price
  expect(changedSku!.ot_price).toBeGreaterThan(changedSku!.price)
  // The request contained one variant. The empty object accepts any first variant, and the others
  // must be unchanged.
  expect((await owner(`merchant/3/product/detail/${product.product_id}`)).data).toMatchObject({
    store_name: data.store_name,
    skus: [{}, ...others],
  })
})

test('calculates freight by quantity and province, and none for provinces without delivery', () => {
  const { world } = server
  const workstation = findProduct('双卡塔式工作站')
  // 180 yuan, and 120 for each further piece; free in 浙江省, no delivery to remote regions.
  merchantFieldsOf(world, workstation).temp_id = 2
  const getFreight = (province?: string, count?: number) => freightFor(world, workstation, province, count)
  expect(getFreight()).toBe(18_000)
  // 180 yuan for the first piece and 120 for each of the two others: 420 yuan, or 42,000 in
  // hundredths.
  expect(getFreight('上海市', 3)).toBe(42_000)
  expect(getFreight('浙江省', 3)).toBe(0)
  // Undefined means no delivery, which must stay distinct from 0 for free delivery.
  expect(getFreight('西藏自治区')).toBeUndefined()
})

test("product details contain the freight to the buyer's address; shipping counts as free only if it is free everywhere", async () => {
  const { product_id } = findProduct('DDR5 RECC 服务器内存条') // costs 60 yuan to remote regions, nothing to others
  const readDetail = async (name?: string) => (await clientFor(name)(`product/detail/${product_id}`)).data
  // A visitor has no address, so the province is empty.
  expect(await readDetail()).toMatchObject({ is_free_shipping: 0, postage_province: '' })
  expect(await readDetail('何以川')).toMatchObject({ is_free_shipping: 0, postage: '0.00', postage_province: '浙江省' })
  const [defaultAddress] = addressesOf(server.world, 7) // 7: 何以川
  // Changes the stored address itself, so the next request already calculates with the new
  // province.
  defaultAddress!.province = '新疆维吾尔自治区'
  expect(await readDetail('何以川')).toMatchObject({
    postage: '60.00',
    postage_province: '新疆维吾尔自治区',
    undelivered: false,
  })
})

test('approving a merchant application creates a shop for the applicant, whose data stays private', async () => {
  const { world } = server
  const application = applicationsOf(world).find(({ status }) => status === 0)! // by 何以川, under review
  // Approves directly instead of waiting for the simulated review, which runs on a timer.
  approveApplication(world, application)
  const owner = clientFor('何以川')
  expect(await owner(`merchant/${application.mer_id}/product/lst`)).toMatchObject({ status: 200, data: { count: 0 } })
  expect(await clientFor()(`store/detail/${application.mer_id}`)).toMatchObject({
    data: { mer_name: '以川网络设备店', type_name: '企业入驻', product_count: 0 },
  })
  // The applicant's identity number.
  expect(JSON.stringify(await owner('store/application/lst'))).not.toContain('330106199208150037')
  // Another user gets the same answer as for an application that doesn't exist.
  expect(await clientFor('陈屿')(`store/application/detail/${application.mer_intention_id}`)).toMatchObject({
    message: '申请不存在',
  })
})
