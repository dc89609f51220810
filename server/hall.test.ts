/*
 * Exercises the order hall and membership routes as different users, each test against a server
 * that is started before it and closed after it. Test clients send the requests, while
 * `server.world` gives direct access to people, tokens and notices.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { createTestClient } from './createTestClient'
import { startServer } from './index'
import type { LocalServer } from './index'

let server: LocalServer
beforeEach(async () => {
  server = await startServer({ quiet: true })
})
afterEach(() => server.close())

const HALL = 'chat/group/supply/v2/order-hall'

/**
 * Without a name, `name && …` yields undefined and the client gets no token, so it calls as a
 * visitor.
 */
const clientFor = (name?: string) =>
  createTestClient(server, name && server.world.signIn(server.world.person(name)).token)

// 林晚舟 is a paying member, 何以川 isn't. The newest inquiry is card 8001, by user 1004 and with 8 quotes.
test('only paying members see contact data and quotes of other users', async () => {
  // The id could show up in the list or in the detail, so `uid` takes whichever has one. A refused
  // quote list leaves `quotes` undefined.
  const getVisibleData = async (name?: string) => {
    const call = clientFor(name)
    const [card] = (await call('GET', `${HALL}/list`, { type: 'inquiry', limit: 1 })).data.list
    const { data } = await call('GET', `${HALL}/detail`, { card_id: card.card_id })
    const quotes = await call('GET', `${HALL}/quote/list`, { card_id: card.card_id })
    return {
      uid: card.publisher_uid ?? data.publisher.uid,
      phone: data.publisher.phone,
      mayContact: data.can_contact,
      quotes: quotes.data?.count,
    }
  }
  const nothing = { uid: undefined, phone: undefined, mayContact: false, quotes: undefined }
  expect(await getVisibleData()).toEqual(nothing)
  expect(await getVisibleData('何以川')).toEqual(nothing)
  expect(await getVisibleData('林晚舟')).toEqual({
    uid: 1004,
    phone: expect.stringMatching(/^1\d{10}$/),
    mayContact: true,
    quotes: 8,
  })
  // Hiding the phone number isn't enough: recording a contact must be refused too.
  expect(await clientFor('何以川')('POST', `${HALL}/contact/record`, { card_id: 8001 })).toMatchObject({ status: 400 })
})

test('counts a repeated quote once, and notifies the owner of the card', async () => {
  // The card belongs to 何以川, whose id is 7.
  const quote = { card_id: 1, operation_id: 'a', price: '215000', quantity: '2', exchange_time: '3天', remark: '' }
  // Read before and after, so the test holds whatever the seed data contains.
  const count = async () => ({
    quotes: (await clientFor('何以川')('GET', `${HALL}/quote/list`, { card_id: 1 })).data.count,
    notices: server.world.quoteNotices.get(7)!.unread_count,
  })
  const { quotes, notices } = await count()
  // Both requests carry `operation_id` 'a': the second must also answer 200, yet add neither a
  // quote nor a notice.
  for (let time = 0; time < 2; time++)
    expect(await clientFor('江海平')('POST', `${HALL}/quote/create`, quote)).toMatchObject({ status: 200 })
  expect(await count()).toEqual({ quotes: quotes + 1, notices: notices + 1 })
})

test('extends a membership once per payment, and returns the same order for a repeated request', async () => {
  const heYichuan = clientFor('何以川')
  const order = { plan_id: 2, pay_type: 'weixin', operation_id: 'a', return_url: '' }
  const { order: createdOrder, payment } = (await heYichuan('POST', 'membership/orders', order)).data
  const getExpiryTime = async () => (await heYichuan('GET', 'membership/center')).data.primary?.expires_at
  expect(await getExpiryTime()).toBeUndefined()
  await heYichuan('POST', 'dev/pay', { orderInfo: payment.config })
  const firstExpiry = await getExpiryTime()
  // The same payment reported again must leave the expiry as it is.
  await heYichuan('POST', 'dev/pay', { orderInfo: payment.config })
  expect(await getExpiryTime()).toBe(firstExpiry)
  // Repeats the `operation_id` of the first request after the payment, so the reply must name that
  // order, by now paid, instead of a new one.
  const { data } = await heYichuan('POST', 'membership/orders', order)
  expect(data.order).toEqual({ id: createdOrder.id, status: 'paid', paid: 1 })
})
