import { readTypedPrice } from './figures'

function getPriceError(price: string) {
  if (readTypedPrice(price)) return ''
  return Number.parseFloat(price) > 0 ? '价格最多两位小数' : '请输入含税价格'
}

/** What is wrong with the terms of a quote, in the order of its fields; an empty text is nothing. */
export const getTermErrors = ({ price, years }: { price: string, years?: number }) => ({
  price: getPriceError(price),
  years: years ? '' : '请选择质保年限',
})
