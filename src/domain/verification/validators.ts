import { isMobileValue, normalizeMobile } from '@/api/mobile'

// Validators for personal data. `get…Error` functions return an error text, or an empty text for valid input.

/** A phone number that can be called: a mobile number, 021-58881234 with an optional extension, or 400-820-8820. */
export const isPhoneNumber = (text: string) =>
  isMobileValue(normalizeMobile(text)) ||
  /^(?:0\d{2,3}[- ]?)?[2-9]\d{6,7}(?:-\d{1,6})?$/.test(text) ||
  /^[48]00-?\d{3}-?\d{4}$/.test(text)

/** Checks the format of an e-mail address. */
export const isEmailAvailable = (text: string) => /^[^\s@]+@(?:[a-z\d-]+\.)+[a-z]{2,}$/i.test(text)

/** At most two decimals, and no leading zeros. */
export const isMoney = (text: string) => /^(?:0|[1-9]\d*)(?:\.\d{1,2})?$/.test(text)

/** Only accepts mobile numbers. */
export function getPhoneError(phone: string, missingText = '请输入手机号码') {
  if (!phone) return missingText
  return isMobileValue(phone) ? '' : '请输入正确的手机号码'
}

/** Ignores spaces around the code, which often come from pasting. */
export function getCodeError(code: string) {
  if (!code.trim()) return '请输入验证码'
  return /^\w+$/.test(code.trim()) ? '' : '请输入正确的验证码'
}

/** For the login, too: it only checks that there is a password. */
export const getRegisterPasswordError = (password: string) => (password ? '' : '请输入密码')
