/*
 * Serves news articles, their comments and likes, and the comments on market categories. Both
 * kinds of comments share one list per world and are told apart by their `subject`. Threads have
 * two levels: replies refer to a top-level comment, even if they answer another reply. Stored rows
 * hold times in seconds and likes as sets of user ids; the record functions turn them into counts,
 * flags and ISO times for the current user or a visitor.
 */
import type { MarketCommentPage, MarketCommentRecord, NewsRecord } from '@/api/news'
import { createRoutes, toMarketPage, paged, refuse, toTrimmedText } from './routes'
import type { Call } from './routes'
import type { Person, World } from './world'
import type { Likes } from './world/community'
import type { MarketComment } from './world/marketComments'
import { categories } from './world/seed/market'
import { seedMarketComments } from './world/seed/marketComments'
import { seedNews, commentCounts } from './world/seed/news'
import { worldState } from './world/worldState'

export const routes = createRoutes()

/**
 * These fields depend on the reader or on other data, so articles are stored without them.
 * `published_at` is added again below as a number of seconds.
 */
type ComputedField = 'published_at' | 'is_liked' | 'like_count' | 'comment_count' | 'is_followed'
export interface Article extends Omit<NewsRecord, ComputedField>, Likes {
  published_at: number
}

/** Newest first. */
export const news = worldState('news', seedNews)
const marketComments = worldState('market comments', world => seedMarketComments(world.now(), commentCounts))

const toIsoTime = (seconds: number) => new Date(seconds * 1000).toISOString()

/**
 * Seeded likes are only a number, and those of this world's users a set. With 12 seeded likes and
 * one user in the set, the count is 13. A visitor never counts as having liked something.
 */
const likeFields = ({ otherLikeCount, likedBy }: Likes, user?: Person) => ({
  like_count: otherLikeCount + likedBy.size,
  is_liked: Boolean(user && likedBy.has(user.uid)),
})

/** The article as this user sees it, or as visitors see it without `user`. */
export function newsRecord(
  world: World,
  { otherLikeCount, likedBy, published_at, ...article }: Article,
  user?: Person,
): NewsRecord {
  // `otherLikeCount` and `likedBy` were taken out of `article` above, so the spread doesn't put
  // them into the reply. The comment count leaves out replies. For visitors, the follower's id is
  // compared with undefined, which matches nobody.
  return {
    ...article,
    ...likeFields({ otherLikeCount, likedBy }, user),
    is_followed: world.follows.some(
      ({ follower_id, followed_id }) => follower_id === user?.uid && followed_id === article.author_uid,
    ),
    comment_count: getTopLevelComments(world, getSubject(article)).length,
    published_at: toIsoTime(published_at),
  }
}

const findArticle = ({ world, params }: Pick<Call, 'world' | 'params'>) =>
  news.of(world).find(({ id }) => id === Number(params.id)) ?? refuse('资讯不存在')

routes.public.get<{ list: NewsRecord[] }>('viz/market/news', ({ world, user, query }) => ({
  // Every category shows the same news.
  list: paged(news.of(world), query).list.map(article => newsRecord(world, article, user)),
}))

routes.public.get<NewsRecord>('viz/market/news/:id', call => newsRecord(call.world, findArticle(call), call.user))

// Comments

/** The `subject` of an article's comments. For a category's comments, it is the category's code. */
const getSubject = ({ id }: Pick<Article, 'id'>) => `news ${id}`

/** Newest first. */
const getTopLevelComments = (world: World, subject: string) =>
  marketComments
    .of(world)
    .filter(comment => comment.subject === subject && !comment.parentId)
    .sort((one, other) => other.created_at - one.created_at || other.id - one.id)

const getReplies = (world: World, { id }: MarketComment) =>
  marketComments.of(world).filter(({ parentId }) => parentId === id)

function commentRecord(world: World, comment: MarketComment, user?: Person): MarketCommentRecord {
  // The author may be missing from `world.people`. The comment is then still shown, with an empty
  // name and avatar.
  const { nickname = '', avatar = '' } = world.people.get(comment.uid) ?? {}
  return {
    id: comment.id,
    parent_id: comment.parentId,
    uid: comment.uid,
    nickname,
    avatar,
    content: comment.content,
    ...likeFields(comment, user),
    reply_count: getReplies(world, comment).length,
    reply_to_uid: comment.replyToUid ?? 0,
    reply_to_nickname: world.people.get(comment.replyToUid ?? 0)?.nickname ?? '',
    created_at: toIsoTime(comment.created_at),
  }
}

type CommentContext = Pick<Call<Person | undefined>, 'world' | 'user' | 'query'>

function getCommentPage({ world, user, query }: CommentContext, article: Article): MarketCommentPage {
  // Only top-level comments count towards the page size. Each brings all its replies, however many
  // there are.
  const { list, ...page } = toMarketPage(getTopLevelComments(world, getSubject(article)), query)
  return {
    ...page,
    list: list.map(comment => ({
      ...commentRecord(world, comment, user),
      replies: getReplies(world, comment).map(reply => commentRecord(world, reply, user)),
    })),
  }
}

function addComment({ world, user, body }: Call, subject: string) {
  const content = toTrimmedText(body.content) || refuse('请输入评论内容')
  const storedComments = marketComments.of(world)
  // The parent must have the same subject, or a reply could be attached to a comment on another
  // article or category. A `parent_id` of 0 or none starts a new thread.
  const repliedComment = body.parent_id
    ? (storedComments.find(other => other.id === Number(body.parent_id) && other.subject === subject) ??
      refuse('评论已删除'))
    : undefined
  // If comment 5 is top-level, a reply to it, say 8, gets `parentId` 5 and no `replyToUid`. A
  // reply to 8 gets `parentId` 5 as well, and the author of 8 as `replyToUid`, which is how the
  // app can tell whom it answers.
  const comment: MarketComment = {
    id: storedComments.length + 1,
    subject,
    // A reply to a reply belongs to the same top-level comment.
    parentId: repliedComment?.parentId || (repliedComment?.id ?? 0),
    uid: user.uid,
    replyToUid: repliedComment?.parentId ? repliedComment.uid : undefined, // only for a reply to a reply
    content,
    created_at: world.now(),
    otherLikeCount: 0,
    likedBy: new Set(),
  }
  storedComments.push(comment)
  return comment
}

routes.public.get<MarketCommentPage>('viz/market/news/:id/comments', call => getCommentPage(call, findArticle(call)))
routes.post<MarketCommentPage>('viz/user/market/news/:id/comments', call => {
  const article = findArticle(call)
  addComment(call, getSubject(article))
  return getCommentPage({ ...call, query: {} }, article) // the first page
})

/** Returns replies as rows of the list, after their comment. */
routes.public.get<MarketCommentPage>('viz/market/comments', ({ world, user, query }) => {
  // Here replies count as rows of the page, unlike in an article's comments. A page can therefore
  // end between a comment and its replies, and the next one starts with the remaining replies.
  const rows = getTopLevelComments(world, String(query.category)).flatMap(comment => [
    comment,
    ...getReplies(world, comment),
  ])
  const { list, ...page } = toMarketPage(rows, query)
  return {
    ...page,
    list: list.map(comment => commentRecord(world, comment, user)),
    category_name: categories.find(({ code }) => code === query.category)?.name,
  }
})
routes.post<MarketCommentRecord>('viz/user/market/comments', call => {
  // Only codes of known categories become subjects. Without this check, a text such as `news 3`
  // would put the comment below an article.
  const { code } = categories.find(category => category.code === call.body.category) ?? refuse('缺少分类信息')
  return commentRecord(call.world, addComment(call, code), call.user)
})

// Likes

function setLike({ likedBy }: Likes, { uid }: Person, isLiked: boolean) {
  // With a set, liking twice counts once, and removing a like that isn't there does nothing.
  if (isLiked) likedBy.add(uid)
  else likedBy.delete(uid)
}

/**
 * Looks only at the id, not the subject, so both routes for comment likes below can share it.
 */
const findComment = ({ world, params }: Call) =>
  marketComments.of(world).find(({ id }) => id === Number(params.id)) ?? refuse('评论已删除')

// For each of the three paths, POST adds the like and DELETE removes it. `as const` keeps the
// method names as literal types, with which `routes` can be indexed.
for (const [method, isLiked] of [
  ['post', true],
  ['delete', false],
] as const) {
  routes[method]('viz/user/market/news/:id/like', call => setLike(findArticle(call), call.user, isLiked))
  routes[method]('viz/user/market/news/comments/:id/like', call => setLike(findComment(call), call.user, isLiked))
  routes[method]('viz/user/market/comments/:id/like', call => setLike(findComment(call), call.user, isLiked))
}
