import { effectScope, ref } from 'vue'
import { afterEach, expect, test, vi } from 'vitest'
import { useSmsCountdown } from './useSmsCountdown'
import { getCodeError, getPhoneError, isPhoneNumber, isEmailAvailable, isMoney } from './validators'

afterEach(() => {
  vi.useRealTimers()
})

// Each case: a validator, and its result for each text. An empty error means that the text is valid.
test.each([
  [
    getPhoneError,
    {
      '': '请输入手机号码',
      13912345678: '',
      12912345678: '请输入正确的手机号码',
      1391234567: '请输入正确的手机号码',
      139123456789: '请输入正确的手机号码',
    },
  ],
  [
    getCodeError,
    { '  ': '请输入验证码', ' 123456 ': '', a_1: '', '12 34': '请输入正确的验证码', '１２３４': '请输入正确的验证码' },
  ],
  [
    isMoney,
    { 0: true, 12: true, 12.05: true, 0.5: true, '01': false, '1.': false, '.5': false, 1.234: false, '-1': false },
  ],
  [
    isPhoneNumber,
    {
      13912345678: true,
      '021-58881234': true,
      '0571 88123456-802': true,
      '400-820-8820': true,
      12345: false,
      '021-': false,
      电话: false,
    },
  ],
  [
    isEmailAvailable,
    {
      'he_yi.chuan@orvane.com': true,
      'he@orvane-tech.com': true,
      'he@mail.orvane.info': true,
      'he@orvane': false,
      'he@@orvane.com': false,
      'he yi@orvane.com': false,
      '@orvane.com': false,
    },
  ],
])('validates with %o', (validate, cases) => {
  for (const [text, result] of Object.entries(cases)) expect(validate(text), text).toBe(result)
})

test('counts down for one phone number on all pages, also after the clock was changed', async () => {
  vi.useFakeTimers()
  const phone = ref('13912345678')
  const openPage = (getPhone: () => string) => effectScope().run(() => useSmsCountdown(getPhone))!
  const firstPage = openPage(() => phone.value)
  const secondPage = openPage(() => '13912345678')
  expect(firstPage).toMatchObject({ text: '获取验证码', disabled: false })

  firstPage.sendCode('13912345678')
  for (const page of [firstPage, secondPage]) expect(page).toMatchObject({ text: '剩余 60s', disabled: true })
  phone.value = '13800000000'
  expect(firstPage).toMatchObject({ text: '获取验证码', disabled: false })

  phone.value = '13912345678'
  const start = Date.now()
  vi.setSystemTime(start - 2 * 86_400_000)
  await vi.advanceTimersByTimeAsync(1000)
  expect(firstPage).toMatchObject({ text: '剩余 59s', disabled: true })

  // As if the phone had slept: the system time has moved on, `performance.now()` hasn't.
  vi.setSystemTime(start + 59_000)
  await vi.advanceTimersByTimeAsync(1000)
  expect(secondPage).toMatchObject({ text: '剩余 0s', disabled: true })
  await vi.advanceTimersByTimeAsync(1000)
  expect(secondPage).toMatchObject({ text: '重新获取', disabled: false })
})
