import { firstTruthy, isRecord } from '@/domain/fields'
import { normalizeMarketNewsMarkdownFields } from '@/domain/market/newsText'
import { formatClock, formatDate, formatDay, formatMinute } from '@/ui/formatTime'
import { getNow } from '@/ui/now'
import { describe } from '../news/times'

/** An article in a list of few words. */
export interface Headline {
  /** Empty where the server doesn't say it: then it can't be opened. */
  id: string
  title: string
  time: string
  summary: string
  content: string
  source: string
}

/** 09:12, 06-17 19:05, 2025-12-30. */
const formatNewsTime = (value: unknown) => describe(value, (time) => {
  const day = formatDay(time)
  if (formatDate(time) === formatDate(getNow())) return formatClock(time)
  return day.length === 5 ? formatMinute(time) : day
})

export const readHeadlines = (rows: unknown): Headline[] => (Array.isArray(rows) ? rows : []).filter(isRecord).map((row) => {
  const { title, summary, contentText } = normalizeMarketNewsMarkdownFields(row)
  return {
    id: String(firstTruthy(row, 'id', 'ID') ?? ''),
    title: title || contentText,
    get time() { return formatNewsTime(firstTruthy(row, 'time', 'PublishedAt', 'time_ago', 'created_at', 'CreatedAt')) },
    summary: summary || contentText,
    content: contentText || summary,
    source: String(firstTruthy(row, 'source', 'Source', 'author') ?? '市场快讯'),
  }
}).filter(({ title }) => title)
