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
    const isToday = formatDate(time) === formatDate(getNow())
    if (isToday) return formatClock(time)
    const day = formatDay(time)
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
        // A getter, because the text changes at midnight.
        get time() {
          return formatNewsTime(row.published_at)
        },
        summary: summary || contentText,
        content: contentText || summary,
        source: row.source || '市场快讯',
      }
    })
    .filter(({ title }) => title)
