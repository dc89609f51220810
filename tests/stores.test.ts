import type { LocalServer } from '../server'
import { goodsOf, takeStock } from '../server/world/goods'
import { expect, test } from './app'
import type { App } from './app'
import { onePixelPicture } from './onePixelPicture'

async function upload(app: App, button: string) {
  await app.chooseFiles(button, onePixelPicture)
  await expect(app.screen.getByRole('button', { name: /^查看图片/ }).last()).toBeVisible()
}

/** Solves the captcha by keyboard. PageUp moves the piece by 30 px, an arrow key by 2. */
async function solvePuzzle({ page }: App, server: LocalServer) {
  const piece = page.getByRole('slider').and(page.locator('[aria-disabled=false]'))
  await piece.waitFor()
  const target = server.lastPuzzlePosition()!
  for (let position = 0; position < target; position += position + 30 <= target ? 30 : 2) {
    await piece.press(position + 30 <= target ? 'PageUp' : 'ArrowRight')
  }
  await piece.press('Enter')
}

test('a shop can be followed, its products sorted, and its customer service called', async ({ app, server }) => {
  await app.signInAs(server.world.person('程小满'))
  await app.open('/pages/store/home/index', { id: 5 })
  await app.tap('关注')
  await app.expectText('已关注')
  await expect.poll(() => server.calls('store/follow/5').length).toBe(1)

  // A late reply for the previous sort order is ignored.
  const release = server.hold('store/goods/5')
  await app.tap(/^价格/)
  await expect.poll(() => server.calls('store/goods/5').at(-1)?.order).toBe('price_desc')
  release()
  const releaseSecond = server.hold('store/goods/5')
  await app.tap(/^价格/)
  releaseSecond()
  await expect.poll(() => server.calls('store/goods/5').at(-1)?.order).toBe('price_asc')
  const shopGoods = [...goodsOf(server.world).products.values()].filter(
    ({ mer_id, product_type }) => mer_id === 5 && !product_type,
  )
  const [cheapest] = shopGoods.sort((one, other) => one.skus[0]!.price - other.skus[0]!.price)
  await expect(app.screen.locator('article').first()).toContainText(cheapest!.store_name)

  await app.tap('客服')
  await app.expectText('暂无在线客服，确定拨打客服电话:136 9225 0167吗？')
  await app.tap('取消')
  await app.tap('搜本店')
  await app.expectAddress('/pages/store/list/index', 'mer_id=5')
  await app.back()
  await app.tap('唐师傅数码')
  await app.expectText('华强北实体柜台')
  await app.tap('店铺二维码')
  await expect(app.page.getByAltText('唐师傅数码的二维码')).toBeVisible()
})

test('an application for a shop is created once, although the reply gets lost', async ({ app, server }) => {
  const person = server.world.person('程小满')
  await app.open('/pages/store/settled/index')
  await app.signInWithPassword(person)
  await app.expectAddress('/pages/store/settled/index')

  await app.type('请输入手机号', person.phone)
  await app.tap('获取验证码')
  await app.expectText('请勾选并同意入驻协议')
  await app.page
    .getByRole('checkbox')
    .locator('..')
    .tap({ position: { x: 10, y: 10 } })
  await app.tap('获取验证码')
  await solvePuzzle(app, server)
  await app.expectText(/剩余 \d+s/)
  expect(server.calls('auth/verify').at(-1)).toMatchObject({ type: 'intention' })

  await app.tap('提交申请')
  await app.expectText('请输入企业名称')
  await app.type('请输入商户名称', '小满内存铺')
  await app.type('请输入姓名', '程小满')
  await app.type('请输入身份证号码', '310104199904120026')
  await app.type('填写验证码', server.lastSmsCode(person.phone)!)
  await app.tap('请选择商户分类')
  await app.tap('确定')
  await app.tap('请选择店铺类型')
  await app.tap('确定')
  await upload(app, '上传图片')

  // After a reload, all fields are restored except the code and the identity card number, which are never stored.
  expect(await app.page.evaluate(() => JSON.stringify([localStorage, sessionStorage, history.state]))).not.toContain(
    '310104',
  )
  await app.page.reload()
  await app.expectText('已恢复上次填写的内容')
  await expect(app.screen.getByPlaceholder('请输入身份证号码')).toHaveValue('')
  await expect(app.screen.getByRole('button', { name: /^查看图片/ })).toBeVisible()
  await expect(app.screen.getByPlaceholder('填写验证码')).toHaveValue('')
  await app.type('请输入身份证号码', '310104199904120026')
  await app.type('填写验证码', server.lastSmsCode(person.phone)!)

  // The application is created, but its reply is lost, and the app can't look for it in the list.
  const restoreConnections = [server.drop('store/application/create', 'after'), server.drop('store/application/lst')]
  await app.tap('提交申请')
  await app.expectText(/^未收到处理结果，可能已经成功/)
  expect(await app.page.evaluate(() => JSON.stringify([localStorage, sessionStorage, history.state]))).not.toContain(
    '310104',
  )
  await app.tap('知道了')
  for (const restore of restoreConnections) restore()
  await app.tap('提交申请')
  await app.expectText(/^刚才已经提交“小满内存铺”的入驻申请/)
  await app.tap('不用了')
  await app.expectText('恭喜，您的资料提交成功！')

  await app.open('/pages/store/applicationRecord/index')
  await expect(app.screen.getByText('小满内存铺')).toHaveCount(1)
  await app.expectText('审核中')
})

test("a rejected application can be corrected; the applications and shops of others can't be opened", async ({
  app,
  server,
}) => {
  const person = server.world.person('何以川')
  await app.signInAs(person)
  await app.open('/pages/store/applicationRecord/index')
  await app.tap('修改后重新提交')
  await app.expectText('营业执照照片四角不完整，请重新拍摄后提交。')
  await expect(app.screen.getByPlaceholder('请输入身份证号码')).toHaveValue('330106199208150037')
  await expect(app.screen.getByPlaceholder('填写验证码')).toHaveValue('')

  await app.open('/pages/store/settled/index', { mer_i_id: 1 }) // another user's application
  await app.expectText('申请不存在')
  for (const [mer_i_id, text] of [
    [1, '申请不存在'],
    [5, '入驻申请还没有通过'],
    [3, '恭喜，您的申请已通过！'],
  ] as const) {
    await app.open('/pages/store/merchantDetails/index', { mer_i_id, mer_id: 7 })
    await app.expectText(text)
  }
  await app.open('/pages/product/list/index', { mer_id: 3 })
  await app.expectText('只有店主可以管理这家店铺')
})

test('a merchant creates a product on the phone, changes its stock, and hides it', async ({ app, server }) => {
  await app.signInAs(server.world.person('何以川'))
  await app.open('/pages/product/list/index', { mer_id: 7 })
  await app.tap('添加商品')
  await app.tap('下一步')
  await app.expectText('请上传商品图片')
  await upload(app, '添加图片')
  await app.type('请输入商品名称', 'DDR5 96G RECC 5600 新到货')
  await app.tap('请选择商品分类')
  for (const category of ['内存', '服务器内存', 'DDR5'])
    await app.tap(app.page.locator('.choices').getByText(category, { exact: true }))
  await app.tap('多规格')
  await app.tap('规格模板')
  await app.tap('成色')
  await app.screen.getByLabel('全新售价').fill('2680')
  await app.screen.getByLabel('全新库存').fill('12')
  await app.tap('下一步')
  await app.expectText('请填写“拆机九五新”的售价')
  await app.screen.getByLabel('拆机九五新售价').fill('1980.50')
  await app.screen.getByLabel('拆机九五新库存').fill('3')
  await app.tap('下一步')

  await app.type('请输入限购数量', '10')
  await app.tap('设置详情')
  await app.tap('添加文字')
  await app.type('请输入文字', '逐条检测，附报告')
  await app.tap('完成')
  await app.expectText('去修改')

  server.drop('merchant/7/product/create', 'after')
  await app.tap('提交')
  await app.expectAddress('/pages/product/list/index', 'mer_id=7')
  const added = [...goodsOf(server.world).products.values()].filter(({ store_name }) => store_name.endsWith('新到货'))
  expect(added).toHaveLength(1)
  expect(added[0]).toMatchObject({ mer_id: 7, once_max_count: 10, content: '<p>逐条检测，附报告</p>', is_show: true })
  expect(added[0]!.skus.map(({ values, price, stock }) => [...values, price, stock])).toEqual([
    ['全新', 268_000, 12],
    ['拆机九五新', 198_050, 3],
  ])

  // A purchase while the merchant is editing the stock still counts, even if the reply is lost.
  const card = app.screen.locator('article').filter({ hasText: 'DDR5 96G' })
  const { product_id, skus } = added[0]!
  await card.getByRole('button', { name: /^DDR5 96G/ }).tap()
  await expect(app.screen.getByLabel('全新库存')).toHaveValue('12')
  takeStock(server.world, [{ product_id, unique: skus[0]!.unique, count: 2 }])
  server.drop(`merchant/7/product/update/${product_id}`, 'after')
  await app.screen.getByLabel('全新库存').fill('32')
  await app.tap('保存')
  await expect(card).toContainText('库存: 33') // 32 - 2 sold, and 3 of the other variant

  // Other products can be changed meanwhile.
  const release = server.hold(`merchant/7/product/status/${product_id}`)
  await card.getByRole('button', { name: '下架' }).tap()
  const other = app.screen.locator('article').filter({ hasText: 'RTX 4090D 24G' })
  await other.getByRole('button', { name: '下架' }).tap()
  await expect(other.getByRole('button', { name: '上架' })).toBeVisible()
  release()
  await expect(card.getByRole('button', { name: '删除' })).toBeVisible()
  await app.open('/pages/goods_details/index', { id: added[0]!.product_id })
  await app.expectText('DDR5 96G RECC 5600 新到货')
})

test('a variant that was added on another phone is kept when this one adds another', async ({ app, server }) => {
  const product = goodsOf(server.world).products.get(126)!
  await app.signInAs(server.world.person('何以川'))
  await app.open('/pages/product/addGoods/index', { mer_id: 7, product_id: 126 })
  await app.tap(app.screen.getByText('添加', { exact: true }).first())
  await app.page.getByPlaceholder('如：64G').fill('96G')
  await app.tap('添加')
  for (const field of ['96G，4800售价', '96G，5600售价', '96G，4800库存', '96G，5600库存'])
    await app.screen.getByLabel(field).fill('1999')

  product.attributes[0]!.values.push('256G')
  product.skus.push(
    ...['4800', '5600'].map(speed => ({
      ...product.skus[0]!,
      unique: `other phone ${speed}`,
      values: ['256G', speed],
      stock: 9,
    })),
  )
  await app.tap('下一步')
  await app.tap('提交')
  await app.expectText('提交成功')
  expect(product.attributes[0]!.values).toEqual(['32G', '64G', '128G', '256G', '96G'])
  expect(product.skus.filter(({ unique, stock }) => unique.startsWith('other phone') && stock === 9)).toHaveLength(2)
})

test('setting the stock of all variants keeps a price that was typed since their prices were set', async ({
  app,
  server,
}) => {
  await app.signInAs(server.world.person('何以川'))
  await app.open('/pages/product/addGoods/modifyPrice', { mer_id: 7, product_id: 126 })
  const fillAll = async (label: string, value: string) => {
    await app.tap('批量设置')
    await app.page.getByRole('dialog').getByLabel(label, { exact: true }).fill(value)
    await app.tap('确定')
  }
  await fillAll('售价', '900')
  await app.screen.getByLabel('64G，4800售价').fill('1234')
  await fillAll('库存', '7')
  await expect(app.screen.getByLabel('64G，4800库存')).toHaveValue('7')
  await expect(app.screen.getByLabel('64G，4800售价')).toHaveValue('1234')
})

test('before overwriting fields that were changed on another phone, the form names them', async ({ app, server }) => {
  const product = goodsOf(server.world).products.get(126)!
  await app.signInAs(server.world.person('何以川'))
  await app.open('/pages/product/addGoods/index', { mer_id: 7, product_id: 126 })
  await app.type('请输入商品名称', 'DDR5 内存条，整箱')
  await app.tap('下一步')
  await app.tap('去修改')
  await app.tap('添加文字')
  await app.screen.getByRole('textbox').last().fill('整箱发货')
  await app.back()
  Object.assign(product, { store_name: 'DDR5 内存条，散装', content: '<p>散装发货</p>' })
  await app.tap('提交')
  await app.expectText('商品名称、商品详情刚刚被修改过。要用您填写的内容覆盖吗？')
  await app.tap('覆盖')
  await app.expectText('提交成功')
  expect(product).toMatchObject({ store_name: 'DDR5 内存条，整箱', content: expect.stringContaining('整箱发货') })
})

test("a picture that is still uploading when the user leaves the description is kept, and the product isn't sent without it", async ({
  app,
  server,
}) => {
  const product = goodsOf(server.world).products.get(126)!
  await app.signInAs(server.world.person('何以川'))
  await app.open('/pages/product/addGoods/index', { mer_id: 7, product_id: 126 })
  await app.tap('下一步')
  await app.tap('去修改')
  const releaseUpload = server.hold('upload/image')
  await app.chooseFiles('添加图片', onePixelPicture)
  await expect(app.screen.getByRole('progressbar')).toBeVisible()
  await app.back()
  await app.tap('提交')
  await app.expectText('商品详情里还有图片没有上传完')

  await app.page.waitForTimeout(300) // until the file is stored
  await app.page.reload()
  releaseUpload()
  await app.tap('去修改')
  await expect(app.button('完成')).toBeEnabled()
  await app.tap('完成')
  await app.tap('提交')
  await app.expectText('提交成功')
  expect(product.content).toMatch(/<img src="\/uploads\/\w+\.png" alt="">/)
})

test('a video whose upload ends while the user edits the description stays in the form', async ({ app, server }) => {
  const product = goodsOf(server.world).products.get(126)!
  await app.signInAs(server.world.person('何以川'))
  await app.open('/pages/product/addGoods/index', { mer_id: 7, product_id: 126 })
  await app.tap('下一步')
  const releaseUpload = server.hold('upload/video')
  const video = { name: 'video.mp4', mimeType: 'video/mp4', buffer: Buffer.from('....ftypisom') }
  await app.chooseFiles('添加视频', video)
  await expect(app.screen.getByRole('progressbar')).toBeVisible()
  await app.tap('去修改')
  releaseUpload()
  await app.expectText('上传成功')
  await app.tap('添加文字')
  await app.screen.getByRole('textbox').last().fill('整箱发货')
  await app.back()
  await app.tap('提交')
  await app.expectText('提交成功')
  expect(product).toMatchObject({
    content: expect.stringContaining('整箱发货'),
    video_link: expect.stringMatching(/^\/uploads/),
  })
})

test('a merchant can hide all products, also those on later pages', async ({ app, server }) => {
  test.slow() // after each row that disappears, taps are ignored for half a second
  const { products } = goodsOf(server.world)
  const getShopGoods = () => [...products.values()].filter(({ mer_id, product_type }) => mer_id === 7 && !product_type)
  for (let number = 9001; number <= 9030; number++) products.set(number, { ...products.get(5)!, product_id: number })
  await app.signInAs(server.world.person('何以川'))
  await app.open('/pages/product/goodsOnSale/index', { mer_id: 7, type: 1 })
  const buttons = app.screen.getByRole('button', { name: '下架' })
  await app.expectText('下架')
  // The last product may disappear just before the click.
  while (!(await app.screen.getByText('暂无在售商品').isVisible()))
    await buttons
      .last()
      .click({ timeout: 1000 })
      .catch(() => {})
  expect(getShopGoods().filter(({ is_show, skus }) => is_show && skus.some(({ stock }) => stock))).toEqual([])
})

test("a freight template has prices by province, and can't be deleted while products use it", async ({
  app,
  server,
}) => {
  await app.signInAs(server.world.person('何以川'))
  await app.open('/pages/product/addGoods/freightTemplate', { mer_id: 7 })
  await app.tap('新增运费模板')
  await app.type('填写模板名称', '小件快递')
  await app.tap('去编辑')
  await app.page.getByPlaceholder('包邮填 0').fill('8')
  await app.page.getByPlaceholder('不加收填 0').fill('2')
  await app.tap('添加区域')
  await app.tap('西藏自治区')
  await app.tap('确定')
  await app.page.getByPlaceholder('包邮填 0').last().fill('35')
  await app.page.getByPlaceholder('不加收填 0').last().fill('20')
  await app.tap('确定')
  await app.tap('保存')
  await app.expectText('小件快递')
  await app.expectText('35元')
  await app.page.locator('.ui-card:visible').filter({ hasText: '现货包邮' }).getByRole('button', { name: '删除' }).tap()
  await app.tap('删除')
  await app.expectText('有商品正在使用这个模板')
})
