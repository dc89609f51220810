import type { MarketCommentPage, MarketCommentRecord, NewsRecord } from '@/api/news'
import { createRoutes, marketPage, paged, refuse, textOf } from './routes'
import type { Call } from './routes'
import type { Person, World } from './world'
import type { Remark } from './world/remarks'
import { categories } from './world/seed/market'
import { seedNews, talk } from './world/seed/news'
import { seedRemarks } from './world/seed/remarks'
import { state } from './world/state'

export const routes = createRoutes()

export interface Article extends Omit<NewsRecord, 'created_at' | 'is_liked' | 'like_count' | 'comment_count' | 'is_followed'> {
  created_at: number
  /** Likes besides those in `likedBy`. */
  others: number
  likedBy: Set<number>
}

/** Newest first. */
export const news = state('news', seedNews)
const remarks = state('remarks', world => seedRemarks(world.now(), talk))

const toIsoTime = (seconds: number) => new Date(seconds * 1000).toISOString()

const likesOf = ({ others, likedBy }: Pick<Article, 'others' | 'likedBy'>, user?: Person) =>
  ({ like_count: others + likedBy.size, is_liked: Boolean(user && likedBy.has(user.uid)) })

/** Without a user, as visitors see it. */
export function newsRecord(world: World, { others, likedBy, created_at, ...article }: Article, user?: Person): NewsRecord {
  return {
    ...article,
    ...likesOf({ others, likedBy }, user),
    is_followed: world.follows.some(({ follower_id, followed_id }) => follower_id === user?.uid && followed_id === article.author_uid),
    comment_count: threadsOn(world, `news ${article.id}`).length,
    created_at: toIsoTime(created_at),
  }
}

const findArticle = ({ world, params }: Pick<Call, 'world' | 'params'>) => news.of(world).find(({ id }) => id === Number(params.id)) ?? refuse('资讯不存在')

routes.open.get<{ list: NewsRecord[] }>('viz/market/news', ({ world, user, query }) => ({
  // Every category shows the same news.
  list: paged(news.of(world), query).list.map(article => newsRecord(world, article, user)),
}))

routes.open.get<NewsRecord>('viz/market/news/:id', call => newsRecord(call.world, findArticle(call), call.user))

// Comments

/** Top-level comments, newest first. */
const threadsOn = (world: World, about: string) => remarks.of(world)
  .filter(remark => remark.about === about && !remark.parent)
  .sort((one, other) => other.created_at - one.created_at || other.id - one.id)

const repliesTo = (world: World, { id }: Remark) => remarks.of(world).filter(({ parent }) => parent === id)

function commentRecord(world: World, remark: Remark, user?: Person): MarketCommentRecord {
  const { nickname = '', avatar = '' } = world.people.get(remark.uid) ?? {}
  return {
    id: remark.id,
    parent_id: remark.parent,
    uid: remark.uid,
    nickname,
    avatar,
    content: remark.content,
    ...likesOf(remark, user),
    reply_count: repliesTo(world, remark).length,
    reply_to_uid: remark.to ?? 0,
    reply_to_nickname: world.people.get(remark.to ?? 0)?.nickname ?? '',
    created_at: toIsoTime(remark.created_at),
  }
}

type Reader = Pick<Call<Person | undefined>, 'world' | 'user' | 'query'>

function newsTalk({ world, user, query }: Reader, article: Article): MarketCommentPage {
  const { list, ...page } = marketPage(threadsOn(world, `news ${article.id}`), query)
  return {
    ...page,
    list: list.map(remark => ({ ...commentRecord(world, remark, user), replies: repliesTo(world, remark).map(reply => commentRecord(world, reply, user)) })),
  }
}

function addComment({ world, user, body }: Call, about: string) {
  const content = textOf(body.content) || refuse('请输入评论内容')
  const all = remarks.of(world)
  const answered = body.parent_id ? all.find(other => other.id === Number(body.parent_id) && other.about === about) ?? refuse('评论已删除') : undefined
  const remark: Remark = {
    id: all.length + 1,
    about,
    parent: answered?.parent || (answered?.id ?? 0),
    uid: user.uid,
    to: answered?.parent ? answered.uid : undefined,
    content,
    created_at: world.now(),
    others: 0,
    likedBy: new Set(),
  }
  all.push(remark)
  return remark
}

routes.open.get<MarketCommentPage>('viz/market/news/:id/comments', call => newsTalk(call, findArticle(call)))
routes.post<MarketCommentPage>('viz/user/market/news/:id/comments', (call) => {
  const article = findArticle(call)
  addComment(call, `news ${article.id}`)
  return newsTalk({ ...call, query: {} }, article)
})

/** Returns replies as rows of the list, after their comment. */
routes.open.get<MarketCommentPage>('viz/market/comments', ({ world, user, query }) => {
  const rows = threadsOn(world, String(query.category)).flatMap(remark => [remark, ...repliesTo(world, remark)])
  const { list, ...page } = marketPage(rows, query)
  return {
    ...page,
    list: list.map(remark => commentRecord(world, remark, user)),
    category_name: categories.find(({ code }) => code === query.category)?.name,
  }
})
routes.post<MarketCommentRecord>('viz/user/market/comments', (call) => {
  const { code } = categories.find(category => category.code === call.body.category) ?? refuse('缺少分类信息')
  return commentRecord(call.world, addComment(call, code), call.user)
})

// Likes

function like({ likedBy }: Pick<Article, 'likedBy'>, { uid }: Person, likes: boolean) {
  if (likes) likedBy.add(uid)
  else likedBy.delete(uid)
}

const findRemark = ({ world, params }: Call) => remarks.of(world).find(({ id }) => id === Number(params.id)) ?? refuse('评论已删除')

for (const [method, likes] of [['post', true], ['delete', false]] as const) {
  routes[method]('viz/user/market/news/:id/like', call => like(findArticle(call), call.user, likes))
  routes[method]('viz/user/market/news/comments/:id/like', call => like(findRemark(call), call.user, likes))
  routes[method]('viz/user/market/comments/:id/like', call => like(findRemark(call), call.user, likes))
}
