import { expect, test } from './app'

test("during a composition, Enter and Escape don't reach the app, and a tap elsewhere completes the input", async ({
  app,
  server,
}) => {
  const devtools = await app.page.context().newCDPSession(app.page)
  const compose = (text: string) =>
    devtools.send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length })
  /** Presses a key as Safari reports it: the composition has already ended. */
  const pressDuringComposition = (key: string) =>
    devtools.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', key, windowsVirtualKeyCode: 229 })

  await app.signInAs(server.world.person('何以川'))
  await app.open('/pages/trends/comments', { category: 'gpu' })
  const comment = app.screen.getByRole('textbox')
  await comment.tap()
  await app.page.keyboard.insertText('现货')
  await compose('zhangjia')
  await pressDuringComposition('Enter')
  await expect(comment).toHaveValue('现货zhangjia')
  await app.tap('发送')
  await app.expectText('现货zhangjia')
  await expect(comment).toHaveValue('')

  await app.open('/pages/chat/customer_list/chat', { isGroup: 1, groupId: 8 })
  await app.tap('发布询价')
  await app.tap('GPU')
  const model = app.page.getByPlaceholder('请输入型号')
  await model.tap()
  await app.page.keyboard.insertText('409')
  await compose('0')
  await pressDuringComposition('Escape')
  await app.tap(/^RTX 4090 24G/)
  await expect(model).toHaveValue('RTX 4090 24G')
  const count = app.page.getByPlaceholder('必填')
  await count.tap()
  await compose('yi')
  await app.page.keyboard.insertText('１，２００。５')
  await expect(count).toHaveValue('1200.5')
})

test('a number is sent as people mean it, typed key by key, with an input method or pasted', async ({
  app,
  server,
}) => {
  const { keyboard } = app.page
  await app.signInAs(server.world.person('何以川'))
  await app.open('/pages/business/order-hall/detail', { card_id: 8001 })
  await app.tap(/^立即报价/)
  const price = app.page.getByPlaceholder('请输入报价金额，默认含税')
  const count = app.page.getByPlaceholder('请输入可供应数量')
  await price.tap()
  await keyboard.type('9999.995')
  await app.tap('提交报价')
  await app.expectText('金额最多两位小数')

  await price.fill('')
  await price.evaluate(field => {
    const clipboardData = new DataTransfer()
    clipboardData.setData('text/plain', '￥2万3千元/台')
    field.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }))
  })
  await expect(price).toHaveValue('23000')
  await count.tap()
  await keyboard.type('1')
  await keyboard.insertText('万')
  await keyboard.type('65')
  await app.tap('提交报价')
  await app.expectText('请填写正确的数量')
  await count.tap()
  await keyboard.press('Backspace')
  await expect(count).toHaveValue('1万6')
  await keyboard.press('Enter')
  await app.expectText('报价已提交')
  expect(server.calls('chat/group/supply/v2/order-hall/quote/create')).toMatchObject([
    { price: '23000', quantity: '16000' },
  ])
})

test("Enter doesn't send a half-typed model", async ({ app, server }) => {
  const { keyboard } = app.page
  await app.signInAs(server.world.person('何以川'))
  await app.open('/pages/chat/customer_list/chat', { isGroup: 1, groupId: 8 })
  await app.tap('发布询价')
  await app.tap('GPU')
  await app.page.getByPlaceholder('必填').fill('8')
  const model = app.page.getByPlaceholder('请输入型号')
  await model.tap()
  await keyboard.type('409')
  await expect(app.button(/^RTX 4090 24G/)).toBeVisible()
  for (const _ of ['closes the list', 'changes nothing']) await keyboard.press('Enter')
  await expect(app.button(/^RTX 4090 24G/)).toBeHidden()
  await keyboard.type('0 24')
  await keyboard.press('Enter')
  await expect(model).toHaveValue('RTX 4090 24G')
  expect(server.calls('viz/user/market/products/custom')).toEqual([])
  await keyboard.press('Enter')
  await app.expectText('发布成功')
})

test("an e-mail address in a group's message stays complete", async ({ app, server }) => {
  const { keyboard } = app.page
  const devtools = await app.page.context().newCDPSession(app.page)
  await app.signInAs(server.world.person('何以川'))
  await app.open('/pages/chat/customer_list/chat', { isGroup: 1, groupId: 8 })
  await app.screen.getByRole('textbox', { name: '输入内容' }).tap()
  const memberSearch = app.page.getByPlaceholder('搜索群成员')
  await keyboard.type('谢谢')
  for (const _ of '谢谢') await keyboard.press('ArrowLeft')
  await keyboard.type('sales@')
  await expect(memberSearch).toBeFocused()
  await keyboard.type('chuan.com 或')
  await expect(memberSearch).toBeHidden()
  await keyboard.type(' he@')
  await expect(memberSearch).toBeFocused()
  await devtools.send('Input.imeSetComposition', { text: 'chuan', selectionStart: 5, selectionEnd: 5 })
  await app.page.goBack()
  await expect(memberSearch).toBeHidden()
  await keyboard.type('，@')
  await expect(memberSearch).toBeFocused()
  await keyboard.type('qq')
  await keyboard.press('Enter')
  await expect(memberSearch).toBeHidden()
  await app.tap('发送')
  await expect.poll(() => server.frames('group_chat')).toMatchObject([{ msn: 'sales@chuan.com 或 he@chuan，@qq谢谢' }])
})
