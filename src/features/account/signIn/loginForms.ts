import { normalizeMobile } from '@/api/mobile'
import { getCodeError, getPhoneError, getRegisterPasswordError } from '@/domain/verification/validators'

/** The fields of the four login forms. Typed values stay when the user changes the form. */
export interface LoginFields extends Record<string, string> {
  /** A phone number. In the form for accounts, also a name. */
  account: string
  smsCode: string
  password: string
}

/**
 * Texts of each form: heading, placeholders of the fields, button, and `failure` for a login without a reply. Without a
 * `password` text, the form has no such field.
 */
export const loginForms = {
  phone: {
    heading: '手机号登录',
    account: '输入手机号码',
    password: '',
    button: '立即登录',
    failure: '登录失败，请重新获取验证码', // the server may have used up the old one
  },
  account: {
    heading: '账号登录',
    account: '请输入手机号或账号',
    password: '填写登录密码',
    button: '登录',
    failure: '登录失败，请重试',
  },
  register: {
    heading: '注册账号',
    account: '请输入手机号',
    password: '填写您的登录密码',
    button: '注册',
    failure: '注册失败，请重试',
  },
  /** After signing in with Apple, if no account is bound to that login yet. */
  bind: {
    heading: '绑定手机号',
    account: '填写手机号码',
    password: '填写登录密码',
    button: '确认绑定',
    failure: '注册失败，请重试',
  },
}

export type LoginForm = keyof typeof loginForms

/** Error messages by field, in the order of the form. */
export function getLoginErrors(form: LoginForm, { account, smsCode, password }: LoginFields): Partial<LoginFields> {
  // Only checks that there is a password.
  if (form === 'account') return { account: getAccountError(account), password: getRegisterPasswordError(password) }
  const errors = { account: getPhoneError(account), smsCode: getCodeError(smsCode) }
  return form === 'phone' ? errors : { ...errors, password: getRegisterPasswordError(password) }
}

/** Removes what keyboards and copied numbers add: spaces, full-width letters, and +86 before a phone number. */
export const normalizeAccount = (typed: string) => normalizeMobile(typed).normalize('NFKC').replace(/\s/g, '')

function getAccountError(typed: string) {
  const account = normalizeAccount(typed)
  if (!account) return '请输入账号'
  return /^\w{5,16}$/.test(account) ? '' : '请输入正确的账号'
}
