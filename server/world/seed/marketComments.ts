import type { MarketComment } from '../marketComments'
import { DEMO_UID, FIRST_GENERATED_UID } from './people'

/** `replyToUid`: whom a reply answers, if it isn't the author of the thread's first comment. */
type CommentSeed = [uid: number, text: string, minutesAgo: number, likes: number, replyToUid?: number]

/**
 * Comments with their replies. A subject is a news article, or a category of the market. Comments starting with a heart
 * are liked by 何以川.
 */
const threadsBySubject: Record<string, CommentSeed[][]> = {
  'news 1': [
    [
      [9, '♥上午问了三家，两家说只剩最后一台，价格确实只认当天。', 32, 12],
      [8, '我这边月底有四台到港，可以先登记。', 28, 3],
      [16, '登记需要付定金吗？', 25, 1, 8],
      [8, '不用，到港前一周再确认。', 22, 2, 16],
      [12, '帮我也记一台，深圳提货。', 15, 0, 8],
    ],
    [
      [12, '内存没跟着涨，倒是现在配机的好时候。', 64, 5],
      [11, '同意，64G 条这周还能再谈一点。', 52, 0],
    ],
    [[1011, '月底那批是全新还是拆机？', 1500, 0]],
  ],
  gpu: [
    [
      [8, '♥八卡整机这周又调了一次价，我先看涨到月底。', 16, 26],
      [9, '现货确实紧，松江仓只剩两台了。', 14, 8],
      [13, '两台都是 SXM5 吗？', 12, 1, 9],
      [9, '对，含运费，下周一能发。', 11, 2, 13],
      [16, '我们机房月底也要上两台，一起问。', 9, 0],
      [18, '租赁价也跟着动了，卡时涨了三毛。', 7, 4],
      [10, '散卡反而没人抢，奇怪。', 4, 0],
    ],
    [
      [14, '4090 回收价稳住了，不过涨不动，短期我看平。', 18, 9],
      [13, '涡轮版除外，问的人一直很多。', 11, 2],
    ],
    [[15, '下月新卡到港，二手会先松一轮。', 61, 4]],
  ],
}

/** Texts that fit everywhere. */
const commonTexts = [
  '这个价还能再谈吗？',
  '我们上周拿的比这个低一点，看量。',
  '等月底，先不急。',
  '含税差多少？',
  '渠道说下周还有一批。',
  '做项目的先锁价吧。',
  '散单真的不好拿。',
  '有没有同城能验机的？',
  '和我问到的差不多。',
  '先观望，库存还够用两周。',
  '运费也涨了，别忘了算进去。',
  '收藏了，明天开会用。',
]

/**
 * Adds generated comments until each subject has the number in `counts`, not counting replies. The generated ones are
 * older than all others.
 */
export function seedMarketComments(now: number, counts: Record<string, number>) {
  const comments: MarketComment[] = []
  const addComment = (subject: string, [uid, text, minutesAgo, likes, replyToUid]: CommentSeed, parentId = 0) => {
    const id = comments.length + 1
    comments.push({
      id,
      subject,
      parentId,
      uid,
      replyToUid,
      content: text.replace('♥', ''),
      created_at: now - minutesAgo * 60,
      otherLikeCount: likes - Number(text.startsWith('♥')),
      likedBy: new Set(text.startsWith('♥') ? [DEMO_UID] : []),
    })
    return id
  }
  for (const [index, [subject, count]] of Object.entries(counts).entries()) {
    const threads = threadsBySubject[subject] ?? []
    for (const [topComment, ...replies] of threads) {
      const parent = addComment(subject, topComment!)
      for (const reply of replies) addComment(subject, reply, parent)
    }
    for (let commentIndex = threads.length; commentIndex < count; commentIndex++) {
      addComment(subject, [
        FIRST_GENERATED_UID + commentIndex * 13 + index * 5,
        commonTexts[(commentIndex + index) % commonTexts.length]!,
        1510 + commentIndex * 47,
        commentIndex % 4 ? 0 : commentIndex % 7,
      ])
    }
  }
  return comments
}
