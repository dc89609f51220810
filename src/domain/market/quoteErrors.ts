import { parseTypedNumber } from '@/platform/typedNumber'
import { parseTypedPrice } from './numbers'

function getPriceError(typed: string) {
  if (!typed.trim()) return '请输入含税价格'
  if (parseTypedPrice(typed)) return ''
  const price = parseTypedNumber(typed)
  if (price === undefined) return '请输入正确的价格'
  return price > 0 ? '价格最多两位小数' : '价格须大于0'
}

/** Error texts, in the order of the fields; empty when valid. */
export const getQuoteTermErrors = ({ price, years }: { price: string; years?: number }) => ({
  price: getPriceError(price),
  years: years ? '' : '请选择质保年限',
})
