import { createMarketProductQuote, getUserMarketProductQuotes } from '@/api/market'
import { createOperation } from '@/session/operation'
import { readTime } from '@/ui/formatTime'

interface Quote {
  code: string
  warranty_years: number
  quote_price: number
}

/** Offers a product. */
export const quoting = createOperation('product_quote', {
  send: async ({ code, ...quote }: Quote) => Boolean(await createMarketProductQuote(code, quote)),
  async find({ code, warranty_years, quote_price }, since) {
    const { data: { list } } = await getUserMarketProductQuotes({ keyword: '', page: 1, limit: 20 })
    return list.some(quote => quote.product_code === code && Number(quote.quote_price) === quote_price
      && Number(quote.warranty_years) === warranty_years && readTime(quote.created_at)!.getTime() >= since) || undefined
  },
  about: ({ code }) => code,
  where: '供应商报价',
  another: ({ quote_price }) => `刚才的报价¥${quote_price}已经提交，还要再报一次吗？`,
})
