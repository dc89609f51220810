import { readFigure } from './figures'

/** What is wrong with the terms of a quote, in the order of its fields; an empty text is nothing. */
export const getTermErrors = ({ price, years }: { price: string, years?: number }) => ({
  price: (readFigure(price) ?? 0) > 0 ? '' : '请输入含税价格',
  years: years ? '' : '请选择质保年限',
})
