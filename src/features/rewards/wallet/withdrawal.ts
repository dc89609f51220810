import type { ExtractType, Withdrawal } from '@/api/wallet'
import { toCents } from '@/domain/money/amount'
import { isMoney } from '@/domain/verification/validators'

/** How commission is paid out: a bank card, WeChat, Alipay. */
export type Method = 0 | 1 | 2

export interface WithdrawalFields {
  real_name: string
  bank_code: string
  bank?: string
  bank_address: string
  wechat: string
  alipay_code: string
  /** The pictures of payment codes, one at most. */
  pics: string[]
  /** One for all methods. */
  extract_price: string
}

export const noFields = (): WithdrawalFields => ({ real_name: '', bank_code: '', bank: undefined, bank_address: '', wechat: '', alipay_code: '', pics: [], extract_price: '' })

const digits = (text: string) => text.replace(/\s/g, '')

/** 6222 0212 0800 3571 246 */
export const groupCard = (text: string) => digits(text).replace(/(.{4})(?=.)/g, '$1 ')

interface Terms {
  method: Method
  /** WeChat pays into the person's change, and needs to know nothing. */
  isAutomatic: boolean
  hasBanks: boolean
  least: unknown
  most: unknown
}

/** What is wrong with each field, in the order of the form. */
export function findErrors(fields: WithdrawalFields, { method, isAutomatic, hasBanks, least, most }: Terms): Partial<Record<keyof WithdrawalFields, string>> {
  const missing = (name: keyof WithdrawalFields, text: string) => ({ [name]: String(fields[name] ?? '').trim() ? '' : text })
  const accounts = [
    {
      ...missing('real_name', '请输入持卡人姓名'),
      bank_code: !fields.bank_code ? '请填写卡号' : /^\d{12,19}$/.test(digits(fields.bank_code)) ? '' : '请填写正确的卡号',
      ...hasBanks && missing('bank', '请选择银行'),
      ...missing('bank_address', '请输入支行信息'),
    },
    isAutomatic ? {} : missing('wechat', '请填写您的微信账号'),
    missing('alipay_code', '请填写您的支付宝账号'),
  ]
  const amount = fields.extract_price.trim()
  const cents = toCents(amount)
  return {
    ...accounts[method],
    extract_price: !isMoney(amount) || !cents
      ? amount ? '请输入正确的提现金额' : '请输入提现金额'
      : cents < toCents(least) ? `最低提现金额${String(least)}` : cents > toCents(most) ? '提现金额不能超过当前可提现金额' : '',
    ...(method === 2 || (method === 1 && !isAutomatic)) && missing('pics', '请上传收款码'),
  }
}

/** Only what the chosen method needs leaves the phone. */
export function toWithdrawal(fields: WithdrawalFields, method: Method, isAutomatic: boolean): Withdrawal {
  const { real_name, bank_code, bank, bank_address, wechat, alipay_code, pics } = fields
  const accounts = [
    { real_name, bank_code: digits(bank_code), bank_name: bank, bank_address },
    isAutomatic ? {} : { wechat, extract_pic: pics[0] },
    { alipay_code, extract_pic: pics[0] },
  ]
  const extract_type: ExtractType = method === 1 && isAutomatic ? 3 : method
  return { extract_type, extract_price: fields.extract_price.trim(), ...accounts[method] }
}
