import { expect, test } from 'vitest'
import type { MarketCommentRecord, NewsRecord } from '@/api/news'
import { formatInChina } from '@/ui/formatTime'
import { readArticle, readFullArticle } from './article'
import { readComments, toThreads, getReplyToName } from './comments'
import { formatStakes } from './opinion'
import { formatPublished, formatAgoOrDate } from './times'

const row: NewsRecord = {
  id: 0,
  category: 'gpu',
  title: '**涨价**',
  summary: '',
  content: '',
  source: '算力新闻',
  author_uid: 12,
  author_avatar: '/own.png',
  is_followed: false,
  cover_url: '',
  comment_count: 0,
  like_count: 3,
  is_liked: true,
  published_at: '',
}

test('reads an article, also without an id, a summary, a source or an author', () => {
  // 算力新闻 is the market's own source, which always has the same avatar.
  expect(readArticle(row)).toMatchObject({
    id: '',
    title: '涨价',
    summary: '暂无摘要',
    avatar: '/art/avatar-sea.webp',
    authorId: '12',
  })
  expect(readArticle({ ...row, source: '', author_uid: 0 })).toMatchObject({
    source: '市场快讯',
    authorId: '',
    avatar: '/own.png',
  })
})

test.each([
  ['一句话', '正文\n## 小标题', ['一句话', '正文', '小标题']],
  ['正文 一', '**正文**\n\n一\n二', ['正文', '一', '二']],
  ['', '正文', ['正文']],
  ['只有摘要', '', ['只有摘要']],
])(
  'shows the summary %j and the content %j as %j, without a summary that the content repeats',
  (summary, content, paragraphs) => {
    expect(readFullArticle({ ...row, summary, content }, '1').paragraphs.map(({ text }) => text)).toEqual(paragraphs)
  },
)

test('formats times of articles and comments', () => {
  const now = new Date('2026-06-18T12:00:00').getTime()
  /** As the server writes a time: in China's time zone. The app shows it in the phone's. */
  const ago = (hours: number) => formatInChina(now - hours * 3_600_000)
  expect([0, 0.03, 5, 25, 72, 200].map(hours => formatPublished(ago(hours), now))).toEqual([
    '刚刚',
    '1分钟前',
    '5小时前',
    '昨天',
    '3天前',
    '06-10',
  ])
  expect([5, 25].map(hours => formatAgoOrDate(ago(hours), now))).toEqual(['5小时前', '2026-06-17 11:00'])
  expect(['今天 09:12', ''].map(value => formatAgoOrDate(value, now))).toEqual(['今天 09:12', ''])
})

test.each([
  [{ uid: '5', name: '陈屿' }, { uid: '5', name: '别名' }, ''],
  [{ uid: '6', name: '顾南' }, { uid: '5', name: '陈屿' }, '顾南'],
  [{ uid: '', name: '陈屿' }, { uid: '5', name: '陈屿' }, ''],
  [{ uid: '', name: '陈屿' }, undefined, '陈屿'],
])('a reply to %j below the comment of %j names %j', (author, parent, name) => {
  expect(getReplyToName(author, parent)).toBe(name)
})

test('adds replies to their comment, both nested ones and rows of the list', () => {
  const comment: MarketCommentRecord = {
    id: 0,
    parent_id: 0,
    uid: 5,
    nickname: '',
    avatar: '',
    content: '',
    like_count: 0,
    is_liked: false,
    reply_count: 0,
    reply_to_uid: 0,
    reply_to_nickname: '',
    created_at: '',
  }
  const createRecord = ({ replies, ...row }: Partial<MarketCommentRecord>): MarketCommentRecord => ({
    ...comment,
    ...row,
    replies: replies?.map(createRecord),
  })
  const subjectKey = 'gpu'
  /** For each thread: the comment's id, its number of replies, and the ids of the loaded replies. */
  const describeThreads = (rows: Partial<MarketCommentRecord>[]) =>
    toThreads(readComments(subjectKey, rows.map(createRecord))).map(({ comment, replies }) => [
      comment.id,
      comment.replyCount,
      ...replies.map(({ id }) => id),
    ])
  expect(
    describeThreads([
      {
        id: 1,
        replies: [
          { ...comment, id: 2 },
          { ...comment, id: 3 },
        ],
      },
      { id: 4, reply_count: 9 },
    ]),
  ).toEqual([
    ['1', 2, '2', '3'],
    ['4', 9],
  ])
  // A reply to a reply belongs to the same comment. A reply without a loaded comment stands alone.
  expect(
    describeThreads([{ id: 1 }, { id: 2, parent_id: 1 }, { id: 3, parent_id: 2 }, { id: 5, parent_id: 8 }]),
  ).toEqual([
    ['1', 2, '2', '3'],
    ['5', 0],
  ])
  // Two comments that reply to each other both stay visible.
  expect(
    describeThreads([
      { id: 1, parent_id: 2 },
      { id: 2, parent_id: 1 },
    ]),
  ).toHaveLength(2)
})

test.each([
  [0, '0豆'],
  [9999, '9999豆'],
  [10_000, '1w豆'],
  [11_500, '1.2w豆'],
  [12_345, '1.2w豆'],
  [19_999, '2.0w豆'], // only multiples of 10,000 have no decimal
  [100_000, '10w豆'],
])('formats a stake of %d beans as %s', (beans, text) => expect(formatStakes(beans)).toBe(text))
