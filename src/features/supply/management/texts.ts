import { takesQuotes } from '@/domain/cards/kinds'
import type { AnyKind } from '@/domain/cards/kinds'
import { formatSupplyCardPriceText, normalizeSupplyCardPriceText } from '@/domain/cards/texts'
import { formatInChina } from '@/ui/formatTime'
import { getEntries } from './managedCard'
import type { Lifecycle, LifecycleFilter, ManagedCard, ManagedGroup } from './managedCard'

// What the pages say about a card and its messages.

export const lifecycleLabels: Record<Lifecycle, string> = { effective: '生效中', closed: '已关闭', expired: '已过期' }

/** 3个报价, 2人已联系 */
export function describeResponses(kind: AnyKind, count: number) {
  if (takesQuotes(kind)) return count ? `${count}个报价` : '暂无报价'
  return count ? `${count}人已联系` : '暂无联系'
}

/** 21.48～22万, or the only known price. */
export function formatPriceRange({ min, max }: ManagedCard['prices']) {
  const [lowest, highest] = [readPrice(min), readPrice(max)]
  if (!lowest.text || !highest.text) return lowest.text || highest.text
  if (lowest.text === highest.text || lowest.amount === highest.amount) return lowest.text
  const hasSameUnit = lowest.text.endsWith('万') && highest.text.endsWith('万')
  return `${hasSameUnit ? lowest.text.slice(0, -1) : lowest.text}～${highest.text}`
}

/**
 * The amount, and a text without trailing zeros: 800.50 becomes 800.5. From 10,000 on, the text is in 万 and has none.
 */
function readPrice(price?: string) {
  const amount = Number(normalizeSupplyCardPriceText(price).replaceAll(',', ''))
  const text = formatSupplyCardPriceText(price)
  return { amount, text: amount < 10_000 ? text.replace(/(\.\d*?)0+$/, '$1').replace(/\.$/, '') : text }
}

/** Text with the number of messages in each status, or in the given one. */
export function describeEntryCounts(managedCard: ManagedCard, lifecycle: LifecycleFilter) {
  const countEntries = (filter: LifecycleFilter) => getEntries(managedCard, filter).length
  return lifecycle === 'all'
    ? `生效中 ${countEntries('effective')} · 已关闭 ${countEntries('closed')} · 已过期 ${countEntries('expired')}`
    : `${lifecycleLabels[lifecycle]} ${countEntries(lifecycle)} 条 · 共 ${countEntries('all')} 条`
}

/** 06-30 */
export const formatExpiry = ({ content }: ManagedCard) =>
  content.expiresAt ? formatInChina(content.expiresAt).slice(5, 10) : '--'

/**
 * Title of a message in its group: 首次发送 and 再次发送, or with more than two messages 第 1 次发送, 第 2 次发送 and
 * so on.
 */
export function getEntryTitle({ entries }: ManagedGroup, id: number) {
  const index = entries.findIndex(entry => entry.id === id)
  return entries.length > 2 ? `第 ${index + 1} 次发送` : ['首次发送', '再次发送'][index]!
}
