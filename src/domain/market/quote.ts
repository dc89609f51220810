import { parseFigure } from '@/platform/typedFigure'
import { readTypedPrice } from './figures'

function getPriceError(typed: string) {
  if (!typed.trim()) return '请输入含税价格'
  if (readTypedPrice(typed)) return ''
  const price = parseFigure(typed)
  if (price === undefined) return '请输入正确的价格'
  return price > 0 ? '价格最多两位小数' : '价格须大于0'
}

/** What is wrong with the terms of a quote, in the order of its fields; an empty text is nothing. */
export const getTermErrors = ({ price, years }: { price: string, years?: number }) => ({
  price: getPriceError(price),
  years: years ? '' : '请选择质保年限',
})
