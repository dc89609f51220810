/*
 * Tests the app's calls and payments against a local server while requests get lost, delayed or
 * repeated. Wrapped versions of `createIdempotentCall` and `createPayment` store options and
 * functions in `calls` and `payments`, and set `connection.isSending` just before a request is
 * sent. The stubbed `fetch` uses that flag to pick the request that it loses, holds back or
 * counts. `settle` drives the fake timers until an attempt ends. The mocks must be in place before
 * the loop that imports the app's files, since these fill both maps as they load. `rows` and
 * `paymentRows` give the inputs by the same keys.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { userOut } from '@/api/auth'
import { getOrderConfirm, getPresellOrders } from '@/api/orders'
import { checkPointsOrder } from '@/api/points'
import { cancelRefund, getRefunds } from '@/api/refunds'
import { createVipOrder } from '@/api/vip'
import { describeGoods } from '@/features/mall/checkout/orderCall'
import { modals } from '@/platform/feedback'
import { requestPayment } from '@/platform/payment'
import { createUuid } from '@/platform/uuid'
import { declined, NO_EFFECT_ERROR } from '@/session/errors'
import { useAppStore } from '@/session/store'
import { clearStoredData } from '@/session/userStorage'
import { createTestClient } from './createTestClient'
import { startServer } from './index'
import type { LocalServer } from './index'
import { addCartLine, cartOf } from './world/cart'
import { productOf } from './world/goods'
import { walletOf } from './world/wallet'

// All calls that create, delete or pay something, against the server. When a reply was lost, they must neither miss the
// result nor take another record for it. When the server is slow, a second try must do nothing twice.

interface Options {
  send: (input: unknown, idempotencyKey: string) => Promise<unknown>
  /**
   * Only its presence matters here: calls that have it are tested with an equal record made
   * beforehand.
   */
  existingIds?: unknown
  find?: unknown
}
type Create = (key: string, options: Options) => { run: (input: unknown) => Promise<unknown> }
interface Payment {
  start: (item: unknown, method: string) => Promise<{ data: { order_id: unknown; pay_config?: unknown } }>
  /**
   * Gets the order id from `start` along with the item, because two payments can be for equal
   * items.
   */
  isPaid: (item: unknown, orderId: unknown) => Promise<boolean>
}
type CreatePayment = (key: string, options: Payment) => { pay: (item: unknown, method: string) => Promise<unknown> }

/** The options and functions of all calls, by their storage key. */
const calls = vi.hoisted(() => new Map<string, Options & ReturnType<Create>>())
/**
 * Vitest moves `vi.mock` above the imports, and `vi.hoisted` moves these objects along, so that
 * they exist when the factories use them.
 */
const payments = vi.hoisted(() => new Map<string, Payment & ReturnType<CreatePayment>>())
const connection = vi.hoisted(() => ({
  /** The next request is the one that a call sends, not a lookup. */
  isSending: false,
  /** Whether that request gets lost on the way to the server, or its reply on the way back. */
  loses: undefined as 'request' | 'reply' | undefined,
  /** Runs while it gets lost. */
  meanwhile: async () => {},
  /** That request reaches the server only when this resolves. */
  arrival: undefined as Promise<void> | undefined,
  /** Replies have no field "id". */
  hidesIds: false,
  /**
   * What those requests have done: the `operation_id` of each, or a name of its own. The server does nothing twice for
   * the same one.
   */
  effects: new Set<unknown>(),
  /** Number of requests that are running. */
  pending: 0,
}))

vi.mock('@/platform/network', () => ({ isOnline: async () => true, onNetworkChange: () => () => {} }))
vi.mock('@/session/createIdempotentCall', async importOriginal => {
  const original = await importOriginal<{ createIdempotentCall: Create }>()
  const createIdempotentCall: Create = (key, options) => {
    const call = original.createIdempotentCall(key, {
      ...options,
      // Set right before the real `send`, so the next `fetch` is taken for the request that acts.
      // Lookups go out without the flag and are neither lost, held back nor counted.
      send(...input) {
        connection.isSending = true
        return options.send(...input)
      },
    })
    // Keeps the unwrapped `send` from `options`. The tests use it to create records that get
    // through even while `connection` loses requests.
    calls.set(key, { ...options, ...call })
    return call
  }
  return { createIdempotentCall }
})
vi.mock('@/platform/payment', async importOriginal => ({
  ...(await importOriginal<object>()),
  getPaymentProviders: async () => ['wxpay'],
  requestPayment: vi.fn(),
}))
// It needs a browser.
vi.mock('@/platform/waitForSilentReturn', () => ({ waitForSilentReturn: () => new Promise(() => {}) }))
vi.mock('@/domain/money/pay', async importOriginal => {
  const original = await importOriginal<{ createPayment: CreatePayment }>()
  const createPayment: CreatePayment = (key, options) => {
    const payment = original.createPayment(key, {
      ...options,
      // As with calls, the flag marks the request that starts a payment, while the map keeps the
      // unwrapped `start`.
      start(...item) {
        connection.isSending = true
        return options.start(...item)
      },
    })
    payments.set(key, { ...options, ...payment })
    return payment
  }
  return { ...original, createPayment }
})

// Imports all files that define calls or payments.
for (const file of readdirSync('src', { recursive: true, encoding: 'utf8' })) {
  const path = `/src/${file}`
  // The lookbehind excludes tests: `pay.ts` and `Pay.vue` match, `pay.test.ts` doesn't.
  const isCode = /(?<!\.test)\.(ts|vue)$/.test(file)
  if (isCode && /\bcreate\w*(Call|Deletion|Payment)\b/.test(readFileSync(`.${path}`, 'utf8'))) await import(path)
}

let server: LocalServer

/**
 * The server issues the token and the app's store receives it, so both agree on the user. Needs
 * the Pinia instance that `beforeEach` activates.
 */
function signIn(name: string) {
  const person = server.world.person(name)
  useAppStore().SETUID(person.uid)
  useAppStore().LOGIN({ token: server.world.signIn(person).token, time: 3600 })
}

beforeEach(async () => {
  // With `Date`, a busy machine doesn't count as a slow server.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] })
  server = await startServer({ quiet: true })
  const { fetch } = globalThis
  vi.stubGlobal('fetch', async (path: string, request: RequestInit) => {
    // Read here and cleared before the first `await`, so the flag applies to this request alone,
    // even if others start meanwhile.
    const isSent = connection.isSending
    const lost = isSent ? connection.loses : undefined
    connection.isSending = false
    // A request held back here isn't in `pending` yet. `settle` therefore keeps advancing the
    // timers, and the app reaches its time limit as it would with a slow server.
    if (isSent) await connection.arrival
    connection.pending += 1
    try {
      // Runs before the loss, so the records of another device exist by the time the app looks for
      // its own result.
      if (lost) await connection.meanwhile()
      if (lost === 'request') throw new TypeError('Failed to fetch')
      const reply = await fetch(new URL(path, server.url), request)
      // Renames exactly the key `id`; a key like `order_id` stays, as the pattern begins with the
      // quotation mark. The body can be read only once, so the app gets a new Response made from
      // this text.
      const text = connection.hidesIds ? (await reply.text()).replaceAll('"id":', '"":') : await reply.text()
      // Counts accepted requests only, and before a reply gets lost, since the server has acted by
      // then. Two requests with `operation_id` 'a' leave one member in the set; without that field
      // each gets a new UUID and counts by itself.
      if (isSent && JSON.parse(text).status === 200)
        connection.effects.add(JSON.parse(String(request.body ?? '{}')).operation_id ?? createUuid())
      // Only a lost reply gets this far: the work is done, but the app sees the same error as for
      // a lost request.
      if (lost) throw new TypeError('Failed to fetch')
      return new Response(text, reply)
    } finally {
      // Also after a simulated loss, or `settle` would never advance the timers again.
      connection.pending -= 1
    }
  })
  // Changes the object in place because the mocks refer to it. `pending` is left out, as each
  // request lowers what it raised.
  Object.assign(connection, {
    isSending: false,
    loses: undefined,
    meanwhile: async () => {},
    arrival: undefined,
    hidesIds: false,
    effects: new Set(),
  })
  clearStoredData()
  setActivePinia(createPinia())
  signIn('何以川')
  Object.assign(walletOf(server.world, 7), { commission: 100_000, points: 10_000 })
  vi.spyOn(console, 'log').mockReturnValue() // `createOrder` logs each order
})
afterEach(() => server.close())

/** Returns the outcome, without the app's waits. Answers each question whether to do something again with 不用了. */
async function settle(work: Promise<unknown>) {
  let isSettled = false
  // Turns a rejection into a value, so no error goes unhandled while the loop runs, and the tests
  // can compare results and errors alike.
  const outcome = work
    .then(
      result => ({ result }),
      (error: unknown) => ({ error }),
    )
    .finally(() => {
      isSettled = true
    })
  while (!isSettled) {
    // `setImmediate` isn't faked, so real network traffic and promises can proceed between the
    // timers.
    await new Promise(setImmediate)
    modals[0]?.answer({ confirm: false, text: '' })
    // While a request runs, the timers stand still; otherwise a time limit of the app could pass
    // within milliseconds of real work by the server.
    if (!connection.pending) await vi.advanceTimersToNextTimerAsync()
  }
  return outcome
}

interface Row {
  /** Name of the signed-in user. 何以川 by default. */
  user?: string
  /** What the call sends, or a function that prepares it. */
  input: unknown
  /**
   * Similar records, which another device creates while the request gets lost: the fields that differ, or a function that
   * creates one.
   */
  others?: (object | (() => Promise<unknown>))[]
  /** Fields that differ in the last request, if the server refuses two equal ones. */
  next?: object
  /** The server accepts the same request twice, and changes nothing the second time. */
  isRepeatable?: true
}

const address = {
  real_name: '何以川',
  phone: '13805712086',
  province: '浙江省',
  city: '杭州市',
  district: '西湖区',
  detail: '文三路 1 号',
  is_default: 0,
}
const invoice = {
  receipt_title: '何以川',
  receipt_title_type: 1,
  receipt_type: 1,
  duty_paragraph: '',
  email: 'he@mail.example',
  bank_name: '',
  bank_code: '',
  address: '',
  tel: '',
  is_default: 0,
}
const listing = {
  id: '',
  title: '拆机内存',
  desc: '自用',
  phone: '13805712086',
  price: '980',
  all_imgs: ['/art/goods-ram.svg'],
  province: '浙江省',
  city: '杭州市',
  category_id: 421,
  validity_time: '2099-01-01',
  quality: 2,
  situation: 1,
}
const card = {
  group_id: 8,
  card_type: 'inquiry',
  market_category_code: 'gpu',
  market_category_name: 'GPU',
  market_product_code: 'H20',
  market_product_name: 'H20 96G',
  quantity: '8',
  valid_days: 3,
  description: '',
}
const newCard = { body: card, goods: 'H20 96G' }

/**
 * Puts the goods into the cart directly in the server's world, then confirms through the app's
 * API. The price comes from that confirmation, so an order built after a price change has the new
 * one.
 */
async function buildOrder(product_id: number, unique: string) {
  const { cart_id } = addCartLine(server.world, { uid: 7, product_id, unique, cart_num: 1, is_new: 1 })
  const choices = { cart_id: [String(cart_id)], address_id: 5, takes: [], use_coupon: {}, use_integral: false }
  const { data } = await getOrderConfirm(choices)
  return {
    order: { ...choices, key: data.key, pay_type: 'wechat' },
    price: data.order_price,
    goods: describeGoods(data),
  }
}

async function buildExchange(product_id: number, unique: string, mark = '') {
  const { data } = await checkPointsOrder({ product_id, unique, cart_num: 1, address_id: 5 })
  return {
    order: { key: data.key, mark, pay_type: 'balance' },
    goods: JSON.stringify([['10G DAC 高速线缆 1 米', '1 米', 1]]),
    receiver: '',
  }
}

/**
 * Bypasses `run` and the flag, so the request is neither lost nor counted. The new UUID gives each
 * use an idempotency key of its own.
 */
const send = (key: string, input: unknown) => calls.get(key)!.send(input, createUuid())
/** Returns the id of the order that the call creates. */
const placeOrder = async (key: string, input: unknown) => ((await send(key, input)) as { order_id: number }).order_id

// Both cost 100 beans.
const stake = { title: '猜GPU涨跌赢算力豆', category: 'gpu', side: 'bull', beans: 100 }
const prediction = {
  category_code: 'gpu',
  product_code: 'H100S',
  target_price: 99000,
  target_time: '2099-01-01 00:00:00',
}

/** By storage key. 何以川 has the id 7. */
const rows: Record<string, Row> = {
  // Money
  withdrawal: {
    input: { extract_type: 3, extract_price: '100.00' },
    others: [
      { extract_price: '120.00' },
      { extract_type: 2, real_name: '何以川', alipay_code: 'he', extract_pic: '/art/a.png' },
    ],
  },
  commission_transfer: {
    input: { brokerage: '100.00' },
    others: [{ brokerage: '30.00' }, () => send('withdrawal', { extract_type: 3, extract_price: '100.00' })],
  },
  stake: { input: stake, others: [{ beans: 20 }, () => send('prediction', prediction)] },
  prediction: { input: prediction, others: [() => send('stake', stake)] },

  // Orders
  cart: {
    input: { product_id: 1, unique: '1b', cart_num: 2 },
    others: [
      { unique: '1c' },
      async () => {
        // Another device changes the line itself: 1 piece of '1b' must not pass for the 2 that the
        // call adds. The `!` requires that the line is in the cart by now.
        cartOf(server.world, 7).find(({ unique }) => unique === '1b')!.cart_num = 1
      },
    ],
  },
  order: {
    input: () => buildOrder(23, '23a'),
    others: [
      async () => placeOrder('order', await buildOrder(23, '23b')), // for the same price
      async () => {
        // Same goods, other price, whereas the order above has the same price for other goods. So
        // neither of the two alone may identify an order. The price stays lowered for the last
        // attempt, which confirms anew.
        productOf(server.world, 23)!.skus[0]!.price -= 100
        return placeOrder('order', await buildOrder(23, '23a'))
      },
    ],
  },
  refund: {
    input: {
      order_id: 907,
      order_product_id: ['90701'],
      price: '10.00',
      reason: '其他',
      mark: '',
      refund_type: 1,
      refund_num: 1,
      pics: [],
    },
    others: [{ price: '20.00' }, { order_product_id: ['90700'] }],
    next: { order_id: 905, order_product_id: ['90500'] }, // all pieces of the other line have been returned
  },
  return: {
    // Runs for each input that is built, those of `others` included, and first cancels the returns
    // that earlier attempts have left.
    async input() {
      for (const { refund_order_id } of (await getRefunds({ page: 1, limit: 10 })).data.list)
        await cancelRefund(refund_order_id) // an order can be returned only once
      return { order_id: 905, reason: '其他', mark: '', pics: [] }
    },
    others: [{ order_id: 907 }],
  },
  points_order: {
    input: () => buildExchange(307, '30701'),
    others: [async () => send('points_order', await buildExchange(307, '30701', '周末送货'))],
  },
  points_receipt: { input: 700007, isRepeatable: true },
  points_removal: { input: 700008 },
  address: { input: { what: address }, others: [{ what: { ...address, detail: '文三路 2 号' } }] },
  invoice: { input: { what: invoice }, others: [{ what: { ...invoice, email: 'chuan@mail.example' } }] },

  // Cards and quotes
  card: { input: newCard, others: [{ body: { ...card, quantity: '9' } }, { body: { ...card, group_id: 12 } }] },
  card_change: {
    input: {
      call: 'edit',
      body: { card_id: 2, entry_id: 7, quantity: '77' },
      entries: [{ entry_id: 7, entry_revision: 1 }],
    },
  },
  card_repost: {
    input: { kind: 'inquiry', body: { card_id: 1, entries: [{ entry_id: 1, entry_revision: 2 }], quantity: '77' } },
    next: { body: { card_id: 3, entries: [{ entry_id: 8, entry_revision: 1 }], quantity: '77' } },
  },
  card_copy: {
    // A copy needs an existing card. It is created with `send`, so it gets through even while
    // `connection` loses requests.
    async input() {
      const { cardId } = (await send('card', newCard)) as { cardId: number }
      return {
        ...newCard,
        forward: { card_id: cardId, group_ids: [12], valid_days: 3 },
        hasContent: false,
        sheetId: '1',
      }
    },
  },
  card_quote: {
    input: { entry_id: 23, expected_card_id: 14, price: '900', quantity: '2', exchange_time: '3天', remark: '' },
    others: [{ price: '800' }],
  },
  hall_quote: {
    input: { card_id: 8001, price: '2150000', quantity: '2', exchange_time: '3天', remark: '' },
    others: [{ price: '2160000' }, { card_id: 14 }],
  },
  private_inquiry: { input: { ...newCard, uuid: 9 }, others: [{ body: { ...card, quantity: '9' } }] },
  product_quote: {
    input: { code: 'H100S', product_status: 'new', warranty_years: 1, quote_price: 9000 },
    others: [{ code: 'A100P' }, { quote_price: 9100 }],
    isRepeatable: true,
  },
  market_quote_message: {
    input: { quote_id: '200', group_id: 8, words: ['H100 80G SXM5', '217800'] },
    others: [{ quote_id: '201' }],
  },

  // Texts
  feedback: {
    input: { category_id: 1, content: '闪退', images: [], realname: '', contact: '' },
    others: [{ content: '卡顿' }],
  },
  listing_goods: { input: listing, others: [{ price: '990' }] },
  listing_wish: { input: listing, others: [{ price: '990' }] },
  listing_deletion: { input: { kind: 'goods', id: 101 } },
  listing_comment_deletion: { input: { id: 901, pk_id: 103, pk_type: 1 } },
  post: {
    input: { image: ['/art/goods-ram.svg'], content: '出内存', topic_id: [], spu_id: [], video_link: '', is_type: 1 },
    others: [{ image: ['/art/goods-gpu.svg'] }],
  },
  post_deletion: { input: 17 },
  comment: { input: { post: 4, reply_id: 0, content: '还有吗' }, others: [{ content: '几台' }, { post: 2 }] },
  post_comment_deletion: {
    // Each attempt deletes a comment of its own, because the previous one may be gone already.
    async input() {
      const { comment } = (await send('comment', { post: 4, reply_id: 0, content: '还有吗' })) as {
        comment: { reply_id: number }
      }
      return { post: 4, id: String(comment.reply_id) }
    },
  },
  market_comment: {
    input: { about: { category: 'gpu' }, parent_id: 0, content: '看涨' },
    others: [{ content: '看跌' }],
  },

  // Chats
  group: {
    input: {
      group_name: '内存群',
      group_intro: '',
      group_avatar: '/art/a.png',
      tag_ids: [],
      join_type: 1,
      is_show_index: 0,
    },
    others: [{ group_name: '显卡群' }],
  },
  group_leaving: { input: { groupId: 8, disbands: false } },
  group_notice_deletion: { user: '陈屿', input: { groupId: 8, noticeId: 8 } },
  quick_reply: { input: { content: '有货', sort: 100, status: 1 }, others: [{ content: '没货' }] },
  quick_reply_deletion: { input: 1 },

  // Shops and accounts
  store_application: {
    // Puts the code that the form sends straight into the server's world, with the current time
    // and no tries used, anew for each attempt.
    input() {
      server.world.smsCodes.set('13805712086', { code: '1234', sentAt: server.world.now(), tries: 0 })
      return {
        mer_name: '川记',
        name: '何以川',
        card_id: '110101199003077758',
        phone: '13805712086',
        merchant_category_id: 1,
        mer_type_id: 1,
        images: [],
        code: '1234',
      }
    },
    next: { mer_name: '以川记' },
  },
  goods: {
    input: {
      merId: 7,
      row: {
        slider_image: ['/art/goods-ram.svg'],
        store_name: '内存',
        cate_id: 40,
        attributes: [],
        skus: [{ values: [], price: '10', stock: 1 }],
      },
    },
  },
  goods_deletion: { input: { merId: 7, id: 129 /* in the recycle bin: others can't be deleted */ } },
  store_category_id: { input: { merId: 7, row: { cate_name: '硬盘' } }, next: { row: { cate_name: '固态硬盘' } } },
  template_id: { input: { merId: 7, row: { name: '内存', attributes: [{ name: '容量', values: ['32G'] }] } } },
  temp_id: {
    input: {
      merId: 7,
      row: { name: '顺丰', region: [{ areas: [], first: 1, first_price: '10', more: 1, more_price: '5' }] },
    },
  },
  account_deletion: { user: '程小满', input: async () => (await userOut()).data.result },
}

test('every call that can look for its result has a row', () => {
  // Fails both for a call with `find` that has no row and for a row without such a call. Sorted,
  // because the order in which files load doesn't matter.
  expect(Object.keys(rows).sort()).toEqual([...calls].flatMap(([key, { find }]) => (find ? key : [])).sort())
})

test.each(Object.entries(rows))(
  '%s: finds its result after a lost reply, and takes no similar record for it after a lost request',
  async (key, { user, input, others = [], next }) => {
    const { existingIds, run } = calls.get(key)!
    const buildInput = async (changes?: object) => {
      const fields: unknown = typeof input === 'function' ? await input() : input
      // The merge is shallow, which is why rows repeat a whole `body` to change its quantity.
      // Without changes the input is passed as it is, so plain ids such as 700008 work.
      return changes ? ({ ...Object(fields), ...changes } as unknown) : fields
    }
    const refusals: unknown[] = []
    async function createOthers() {
      for (const other of others) {
        const creation = typeof other === 'function' ? other() : send(key, await buildInput(other))
        // Collected and compared below: if the server refused a similar record, there would be
        // nothing to confuse and the test would prove little.
        await creation.catch((error: unknown) => refusals.push(error))
      }
    }
    if (user) signIn(user)
    // An equal record made earlier must not be taken for the result of the request that gets lost
    // next. Calls without `existingIds` skip this step.
    const equalRecord = existingIds && (await settle(run(await buildInput())))

    connection.loses = 'request'
    const lostRequest = await settle(run(await buildInput()))
    // The first loss happened with no new records around; now similar ones appear while the
    // request is under way.
    connection.meanwhile = createOthers
    const lostRequestAmongOthers = await settle(run(await buildInput()))

    connection.loses = 'reply'
    connection.meanwhile = async () => {}
    // The server has acted but the app got no reply, so `run` must find the new record. `next`
    // helps where the server would refuse the earlier values.
    const lostReply = await settle(run(await buildInput(next)))

    const result = { result: expect.anything() }
    // A definite outcome: the call must know that nothing was done, not merely be unsure.
    const nothing = { error: NO_EFFECT_ERROR }
    expect({ equalRecord, lostRequest, refusals, lostRequestAmongOthers, lostReply }).toEqual({
      equalRecord: existingIds && result,
      lostRequest: nothing,
      refusals: [],
      lostRequestAmongOthers: nothing,
      lostReply: result,
    })
  },
)

/** Runs something twice. The first request reaches the server only after the second try. */
async function tryDuringSlowRequest(run: () => Promise<unknown>) {
  let arrive = () => {}
  connection.effects.clear()
  connection.arrival = new Promise(resolve => {
    arrive = resolve
  })
  const first = await run()
  // Affects later requests only: the first goes on waiting for the promise it has already read.
  connection.arrival = undefined
  const second = await run()
  arrive()
  // Gives the first request time to finish. `settle` yields before it touches a timer, so the
  // request is in `pending` by then, and the 1000 ms can't elapse until it has ended.
  await settle(
    new Promise(resolve => {
      setTimeout(resolve, 1000)
    }),
  )
  return { first, second }
}

test.each(Object.entries(rows))(
  '%s: done once, although the first request arrives after the second try',
  async (key, { user, input, isRepeatable }) => {
    if (user) signIn(user)
    // Built once, unlike in the test above, so both tries have the same input and the second is a
    // true repetition.
    const fields: unknown = typeof input === 'function' ? await input() : input
    const run = () => settle(calls.get(key)!.run(fields))
    const { first, second } = await tryDuringSlowRequest(run)
    const effects = connection.effects.size
    const result = { result: expect.anything() }
    // The first try ends as unknown, since its request may still arrive. The server accepts both
    // requests of a repeatable call, hence 2; any other call must come to 1.
    expect({ first, effects }).toEqual({
      first: { error: expect.objectContaining({ unknown: true }) },
      effects: isRepeatable ? 2 : 1,
    })
    // Two outcomes are right. Either the second try returned a result, or it asked whether to
    // repeat and `settle` declined; then a third try, made after the first request has arrived,
    // must succeed.
    if ('error' in Object(second))
      // The user was asked.
      expect({ second, third: await run() }).toEqual({ second: { error: declined }, third: result })
    else expect(second).toEqual(result)
  },
)

test.each(['commission_transfer', 'hall_quote', 'stake'])(
  '%s: unknown after a lost reply, if the records have no ids',
  async key => {
    // Without ids, the call can't tell the record it has just created from an older one, so it
    // must say that the outcome is unknown. These three rows have plain objects as input, which
    // need no preparation.
    Object.assign(connection, { loses: 'reply', hidesIds: true })
    expect(await settle(calls.get(key)!.run(rows[key]!.input))).toEqual({
      error: expect.objectContaining({ unknown: true }),
    })
  },
)

/**
 * Plays the payment provider: it reports the payment without a user's token, as `pay_config` alone
 * says what is paid.
 */
const payWithProvider = ({ data }: Awaited<ReturnType<Payment['start']>>) =>
  createTestClient(server)('POST', 'dev/pay', { orderInfo: data.pay_config })

/** By storage key: two items to pay. */
const paymentRows: Record<string, () => Promise<[unknown, unknown]>> = {
  order: async () => [
    await placeOrder('order', await buildOrder(23, '23a')),
    await placeOrder('order', await buildOrder(23, '23a')),
  ],
  // Pays two orders of product 121 a first time, then moves the server's clock by 8 * 86,400 =
  // 691,200 seconds, after which the rest can be paid. The new sign-in follows the jump, so its
  // token is issued at the new time.
  async order_balance() {
    for (const _ of [1, 2])
      await payWithProvider(
        await payments.get('order')!.start(await placeOrder('order', await buildOrder(121, '121a')), 'wechat'),
      )
    server.moveClock(8 * 86_400) // until the final payment is due
    signIn('何以川')
    const [one, other] = (await getPresellOrders({ page: 1, limit: 10 })).data.list
    return [one!.order_id, other!.order_id]
  },
  points_order: async () => [
    await placeOrder('points_order', await buildExchange(301, '30101')),
    await placeOrder('points_order', await buildExchange(301, '30101')),
  ],
  vip: async () => {
    const plan = { group_data_id: 1, price: 29 }
    return [(await createVipOrder(plan)).data.order_id, (await createVipOrder(plan)).data.order_id]
  },
  // Equal items, as for recharge and beans: only the order id from `start` tells the two payments
  // apart.
  membership: async () => ['1', '1'],
  document: async () => [1, 11],
  recharge: async () => [
    { rechar_id: 1, price: '100' },
    { rechar_id: 1, price: '100' },
  ],
  beans: async () => [{ cents: 1000 }, { cents: 1000 }],
}

test('every payment has a row', () => expect(Object.keys(paymentRows).sort()).toEqual([...payments.keys()].sort()))

test.each(Object.entries(paymentRows))('payment %s: paid when its own money has arrived', async (key, createItems) => {
  const [earlierItem, item] = await createItems()
  const { start, isPaid } = payments.get(key)!
  // Starts both before either is paid. Paying the earlier one must not make `isPaid` true for the
  // other, even if the items are equal.
  const [earlier, started] = [await start(earlierItem, 'wechat'), await start(item, 'wechat')]
  await payWithProvider(earlier)
  const before = await isPaid(item, started.data.order_id)
  await payWithProvider(started)
  expect({ before, after: await isPaid(item, started.data.order_id) }).toEqual({ before: false, after: true })
})

/** Payments that can't be made from the balance. */
const providerPayments = ['membership', 'recharge', 'beans']

test.each(Object.keys(paymentRows))(
  'payment %s: taken once, although the first request arrives after the second try',
  async key => {
    walletOf(server.world, 7).money = 100_000_000
    const [item] = await paymentRows[key]!()
    // Reset because its calls are counted below. The implementation pays at once, like a user who
    // confirms immediately.
    vi.mocked(requestPayment)
      .mockReset()
      .mockImplementation(async ({ orderInfo }) => {
        await createTestClient(server)('POST', 'dev/pay', { orderInfo })
      })
    const isFromBalance = !providerPayments.includes(key)
    const pay = () => settle(payments.get(key)!.pay(item, isFromBalance ? 'balance' : 'wechat'))
    const { first, second } = await tryDuringSlowRequest(pay)
    // Taken before the third try. From the balance, the charges are the distinct operations that
    // the server accepted; with a provider, they are the times that `requestPayment` was called.
    const charges = isFromBalance ? connection.effects.size : vi.mocked(requestPayment).mock.calls.length
    const unknown = { result: { unknown: '支付结果确认中，请勿重复付款，稍后再查看' } }
    const failed = { result: { failed: expect.any(String) } } // the provider hasn't opened
    // From the balance, the second try can't know either whether the held request will take the
    // money, so it must claim neither success nor failure. With a provider nothing is charged
    // before it opens, so the first try may fail plainly and the second may pay.
    expect({ first, second, third: await pay(), charges }).toEqual({
      first: isFromBalance ? unknown : failed,
      second: isFromBalance ? unknown : { result: 'paid' },
      third: { result: 'paid' },
      charges: 1,
    })
  },
)
