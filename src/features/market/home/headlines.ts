import type { NewsRecord } from '@/api/news'
import { normalizeMarketNewsMarkdownFields } from '@/domain/market/newsText'
import { formatClock, formatDate, formatDay, formatDateAndTime } from '@/ui/formatTime'
import { getNow } from '@/ui/now'
import { formatIfTime } from '../news/times'

/** An article in a short list. */
export interface Headline {
  /** Empty if the server sends none. Then the article can't be opened. */
  id: string
  title: string
  time: string
  summary: string
  content: string
  source: string
}

/** 09:12, 06-17 19:05, 2025-12-30. */
const formatNewsTime = (value: string) =>
  formatIfTime(value, time => {
    const day = formatDay(time)
    if (formatDate(time) === formatDate(getNow())) return formatClock(time)
    const isThisYear = day.length === 5 // 06-17
    return isThisYear ? formatDateAndTime(time) : day
  })

export const readHeadlines = (rows: readonly NewsRecord[]) =>
  rows
    .map((row): Headline => {
      const { title, summary, contentText } = normalizeMarketNewsMarkdownFields(row)
      return {
        id: String(row.id || ''),
        title: title || contentText,
        get time() {
          return formatNewsTime(row.published_at)
        }, // a getter, because the text changes at midnight
        summary: summary || contentText,
        content: contentText || summary,
        source: row.source || '市场快讯',
      }
    })
    .filter(({ title }) => title)
