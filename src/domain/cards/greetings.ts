import { getFacts } from './card'
import type { SupplyCard } from './card'

/** The first words to who has published an older card; with the others people begin themselves. */
export function greetPublisher(card: SupplyCard) {
  const { category, model, quantity } = getFacts(card)
  const goods = (model || category).replace(/\s*\/\s*/g, '/')
  if (card.kind === 'purchase') return `您好，我看到您的求购信息${goods && `：${goods}`}，我这边有相关资源，方便聊聊吗？`
  if (card.kind === 'product') {
    const text = [goods, quantity].filter(Boolean).join('，')
    return `您好，我想了解您的货源${text && `：${text}`}，怎么交易？`
  }
  const asked = category && model && !model.includes(category) ? `${category}/${goods}` : goods
  return `您好，您询问的${asked ? ` ${asked}` : '产品'}，我这边有合适的价格，方便聊聊吗？`
}
