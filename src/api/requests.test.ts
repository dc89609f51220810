import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { sendRequest } from '@/platform/http'
import { Cache } from '@/session/cache'
import { setAppPrivacyConsent } from '@/session/consent'
import { useAppStore } from '@/session/store'
import { setAddressDefault } from './addresses'
import { loginMobile, verify } from './auth'
import { spread } from './config'
import { getFaqDetail } from './faq'
import { getCategoryList } from './goods'
import { deleteChatMessages, searchGroupMessages } from './groupMessages'
import {
  auditGroupApply,
  getGroupDetail,
  removeGroupAdmin,
  transferGroupOwner,
  updateGroupMemberRemark,
} from './groups'
import { encodeMobile } from './mobile'
import { getOrderConfirm, getOrderDetail, getOrders, groupOrderDetail } from './orders'
import { bindPushInstallation, reportPushInstallation } from './push'

vi.mock('@/platform/network', () => ({ isOnline: async () => true }))
vi.mock('@/platform/http', () => ({ sendRequest: vi.fn(async () => ({ status: 200 })) }))

beforeEach(() => {
  setActivePinia(createPinia())
  useAppStore().UPDATE_LOGIN('own-login')
  vi.mocked(sendRequest).mockClear()
})

const getLastRequest = () => vi.mocked(sendRequest).mock.lastCall![0]

test.each<[string, () => Promise<unknown>, object]>([
  ['a group by its id, also if it is 0', () => getGroupDetail(0), { group_id: 0 }],
  ['a group by its number', () => getGroupDetail({ group_number: '88' }), { group_number: '88' }],
  ['no group', () => getGroupDetail(''), {}],
  [
    'several admins',
    () => removeGroupAdmin({ group_id: 3, user_ids: [5, '6'] }),
    { group_id: '3', user_ids: ['5', '6'] },
  ],
  ['one admin', () => removeGroupAdmin({ group_id: 3, user_id: 7 }), { group_id: '3', user_ids: ['7'] }],
  [
    'one admin in the field for several',
    () => removeGroupAdmin({ group_id: 3, user_ids: 8 }),
    { group_id: '3', user_ids: ['8'] },
  ],
  ['no admin', () => removeGroupAdmin({ group_id: 3 }), { group_id: '3' }],
  ['a new owner', () => transferGroupOwner({ group_id: 3, user_id: 7 }), { group_id: '3', user_id: '7' }],
  ["an approval, without the group's id", () => auditGroupApply(3, 4, 1), { apply_id: 4, status: 1 }],
  [
    'chosen messages',
    () => deleteChatMessages(3, 7, 0, [1, 2]),
    { group_id: 3, user_id: 7, select_all: 0, log_ids: [1, 2] },
  ],
  ['all messages', () => deleteChatMessages(3, 7, 1, [1, 2]), { group_id: 3, user_id: 7, select_all: 1 }],
  ['a search in all groups', () => searchGroupMessages('显卡', null), { keyword: '显卡' }],
  ['a search in one group', () => searchGroupMessages('显卡', 3), { keyword: '显卡', group_id: 3 }],
  [
    'a request for an SMS code',
    () => verify({ phone: '13800138000', type: 'intention', captchaType: 'blockPuzzle', captchaVerification: 'x' }),
    { phone: encodeMobile('13800138000'), type: 'intention', captchaType: 'blockPuzzle', captchaVerification: 'x' },
  ],
  [
    'a phone login',
    () => loginMobile({ phone: '13800138000', sms_code: '1234', auth_token: '', user_type: 'app' }),
    { phone: encodeMobile('13800138000'), sms_code: '1234', auth_token: '', user_type: 'app' },
  ],
])('sends %s', async (_title, call, data) => {
  await call()
  expect(getLastRequest().data).toEqual(data)
})

test.each<[string, () => Promise<unknown>, object, object]>([
  [
    'numbers and times',
    () => getOrderDetail(7),
    { paid: '0', create_time: '2026-06-17T01:38:00.000Z', auto_receive_time: '2026-06-17 09:38:00' },
    { paid: 0, create_time: '2026-06-17 09:38:00', auto_receive_time: 1781660280 },
  ],
  [
    'lists and texts',
    () => getOrderDetail(7),
    { mark: null, orderProduct: null, order_sn: 12, take: null },
    { mark: '', orderProduct: [], order_sn: '12' },
  ],
  ['a `status` whose type is a number', () => getOrders({}), { list: [{ status: '1' }] }, { list: [{ status: 1 }] }],
  [
    'a `status` whose type is a text',
    () => getOrderConfirm({ cart_id: [], takes: [], use_coupon: {}, use_integral: false }),
    { status: '1' },
    { status: '1' },
  ],
  [
    'nested records of the same type',
    () => getCategoryList(),
    { list: [{ cate_name: 7, children: [{ cate_name: 8, children: null }] }] },
    { list: [{ cate_name: '7', children: [{ cate_name: '8' }] }] },
  ],
  [
    "a single shop's order without a list",
    () => groupOrderDetail(7),
    { order_product: [{ product_num: '2' }], storeInfo: { mer_name: '甲' } },
    { orderList: [{ merchant: { mer_name: '甲' }, orderProduct: [{ product_num: 2 }] }] },
  ],
])('converts a reply to its type: %s', async (_title, call, data, converted) => {
  vi.mocked(sendRequest).mockResolvedValueOnce({ status: 200, data })
  expect(await call()).toMatchObject({ status: 200, data: converted })
})

test('a request for an SMS code without a reply ends after seconds, with an unknown outcome', async () => {
  vi.useFakeTimers()
  vi.mocked(sendRequest).mockReturnValueOnce(new Promise(() => {}))
  const call = expect(
    verify({ phone: '13800138000', type: 'intention', captchaType: 'blockPuzzle', captchaVerification: 'x' }),
  ).rejects.toMatchObject({ unknown: true })
  await vi.advanceTimersByTimeAsync(10_000)
  await call
  vi.useRealTimers()
})

test('sends two requests as forms, because the server reads no JSON there', async () => {
  for (const call of [() => updateGroupMemberRemark(3, '同行'), () => setAddressDefault(9, 1)]) {
    await call()
    expect(getLastRequest().headers).toMatchObject({ 'content-type': 'application/x-www-form-urlencoded' })
  }
})

test("an id from a link can't change the path of a request", async () => {
  await getFaqDetail('../../service/del_service/5?chat_type=3')
  expect(getLastRequest().url).toMatch(/\/api\/faq\/detail\/[^/?]+$/)
})

test("push requests use the given login token, never the current user's", async () => {
  await bindPushInstallation({}, 'former-login')
  expect(getLastRequest().headers).toMatchObject({ 'X-Token': 'Bearer former-login' })
  for (const call of [() => bindPushInstallation({}, ''), () => reportPushInstallation({})]) {
    await call()
    expect(getLastRequest().headers).not.toHaveProperty('X-Token')
  }
})

test('reports who referred the user only after the user accepts the privacy policy', async () => {
  setAppPrivacyConsent(false)
  expect(await spread(12)).toEqual({ skipped: true })
  expect(sendRequest).not.toHaveBeenCalled()
  expect(Cache.get('spread')).toBeUndefined()

  setAppPrivacyConsent(true)
  await spread(12)
  expect(getLastRequest()).toMatchObject({ method: 'post', data: { spread_spid: 12 } })
  expect(Cache.get('spread')).toBe(12)
})
