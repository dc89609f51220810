import { beforeEach, expect, test, vi } from 'vitest'
import { isActivated } from './activation'
import { buyMembership, readConfig } from './buy'

vi.useFakeTimers()

const config = { timestamp: 1, noncestr: 'n', prepay_id: 'p', sign: 's' }
let account = 0
beforeEach(() => { account += 1 })

/** A server whose answers are given in their order; the last one stays. A text is a line that breaks. */
function shop(states: string[], pay = async () => {}) {
  const asked: string[] = []
  const next = () => states.length > 1 ? states.shift()! : states[0]!
  const answer = (state: string) => {
    if (state === 'cut') throw '请求失败'
    return { data: { order: { id: 5, status: state }, payment: { type: 'weixin', config } } }
  }
  return {
    asked,
    paid: vi.fn(pay),
    async buy(created = 'pending', before = '') {
      const bought = buyMembership('12', {
        accountId: String(account),
        before,
        createOrder: async ({ operation_id }) => {
          asked.push(operation_id)
          return answer(created)
        },
        getOrder: async () => answer(next()),
        pay: this.paid,
      }).catch(String)
      await vi.runAllTimersAsync()
      return bought
    },
  }
}

const cancel = () => Promise.reject({ errMsg: 'requestPayment:fail cancel' })

test.each([
  ['paid', ['pending', 'success'], undefined, { state: 'paid' }],
  ['called off', ['pending'], cancel, { state: 'cancelled' }],
  ['called off, and paid after all', ['pending', 'paid'], cancel, { state: 'paid' }],
  ['refused by WeChat', ['pending'], () => Promise.reject(new Error('余额不足')), { state: 'failed', message: '余额不足' }],
  ['closed meanwhile', ['closed'], undefined, { state: 'closed' }],
  ['not heard of yet', ['pending'], undefined, { state: 'pending' }],
  ['without any answer', ['cut'], undefined, { state: 'unknown', message: '支付结果确认中，请稍后重试' }],
])('a payment that is %s', async (_, states, pay, end) => {
  expect(await shop(states, pay).buy()).toEqual(end)
})

test('as long as nobody knows the end, a second try is the same purchase', async () => {
  const lost = shop(['cut'])
  expect(await lost.buy('cut')).toBe('请求失败')
  await lost.buy()
  await lost.buy()
  expect(new Set(lost.asked).size).toBe(1)

  const later = shop(['paid'])
  expect(await later.buy()).toEqual({ state: 'paid' })
  expect([later.asked, later.paid.mock.calls]).toEqual([[], []])
  await later.buy()
  expect(later.asked).not.toEqual(lost.asked.slice(0, 1))
})

test('who sees what an unclear purchase has brought buys more with the next one', async () => {
  await shop(['cut']).buy()
  const renewal = shop(['paid'])
  await renewal.buy('pending', 'pro until September')
  expect(renewal.paid).toHaveBeenCalledOnce()
})

test('WeChat isn\'t asked with half of what it needs', () => {
  expect(readConfig({ data: { id: 1, result: { pay_params: config } } })).toEqual(config)
  expect(() => readConfig({ data: { payment: { config: { ...config, sign: '' } } } })).toThrow('微信支付参数不完整')
  expect(() => readConfig({ data: { payment: { type: 'alipay', config } } })).toThrow('当前订单不是微信支付订单')
})

test('after an unclear payment only something new counts as activated', async () => {
  const center = (expires_at: string) => async () => ({ status: 200, data: { status: 'active', primary: { subject_type: 'personal', plan: { edition: 'pro' }, expires_at } } })
  const before = JSON.stringify([['personal', 'pro', 'June']])
  const ends = Promise.all([isActivated(center('June'), before), isActivated(center('July'), before), isActivated(center('June')), isActivated(() => Promise.reject())])
  await vi.runAllTimersAsync()
  expect(await ends).toEqual([false, true, true, false])
})
