import { afterEach, beforeEach, expect, test } from 'vitest'
import { callWith } from './callWith'
import { startServer } from './index'
import type { LocalServer } from './index'

let server: LocalServer
beforeEach(async () => { server = await startServer({ quiet: true }) })
afterEach(() => server.close())

const HALL = 'chat/group/supply/v2/order-hall'

const as = (name?: string) => callWith(server, name && server.world.signIn(server.world.person(name)).token)

test('contacts and others\' prices reach members alone', async () => {
  const visible = async (name?: string) => {
    const call = as(name)
    const [card] = (await call('GET', `${HALL}/list`, { type: 'inquiry', limit: 1 })).data.list
    const { data } = await call('GET', `${HALL}/detail`, { card_id: card.card_id })
    const quotes = await call('GET', `${HALL}/quote/list`, { card_id: card.card_id })
    return { uid: card.publisher_uid ?? data.publisher.uid, phone: data.publisher.phone, mayContact: data.can_contact, quotes: quotes.data?.count }
  }
  const nothing = { uid: undefined, phone: undefined, mayContact: false, quotes: undefined }
  expect(await visible()).toEqual(nothing)
  expect(await visible('何以川')).toEqual(nothing)
  expect(await visible('林晚舟')).toEqual({ uid: 1004, phone: expect.stringMatching(/^1\d{10}$/), mayContact: true, quotes: 8 })
  expect(await as('何以川')('POST', `${HALL}/contact/record`, { card_id: 8001 })).toMatchObject({ status: 400 })
})

test('a quote that comes twice counts once, and its owner hears of it', async () => {
  const quote = { card_id: 1, operation_id: 'a', price: '215000', quantity: '2', exchange_time: '3天', remark: '' }
  const count = async () => ({ quotes: (await as('何以川')('GET', `${HALL}/quote/list`, { card_id: 1 })).data.count, notices: server.world.quoteNotices.get(7)!.unread_count })
  const { quotes, notices } = await count()
  for (let time = 0; time < 2; time++) expect(await as('江海平')('POST', `${HALL}/quote/create`, quote)).toMatchObject({ status: 200 })
  expect(await count()).toEqual({ quotes: quotes + 1, notices: notices + 1 })
})

test('an order is paid once, and the same operation finds it again', async () => {
  const he = as('何以川')
  const order = { plan_id: 2, pay_type: 'weixin', operation_id: 'a', return_url: '' }
  const { order: { id }, payment } = (await he('POST', 'membership/orders', order)).data
  const end = async () => (await he('GET', 'membership/center')).data.primary?.expires_at
  expect(await end()).toBeUndefined()
  await he('POST', 'dev/pay', { orderInfo: payment.config })
  const first = await end()
  await he('POST', 'dev/pay', { orderInfo: payment.config })
  expect(await end()).toBe(first)
  expect((await he('POST', 'membership/orders', order)).data.order).toEqual({ id, status: 'paid', paid: 1 })
})
