import type {
  AuthorCounts,
  CommunityComment,
  CommunityCommentPage,
  CommunityPost,
  FanRow,
  FollowedAuthor,
  FoundAuthor,
  MentionedGoods,
  PostPage,
  TopicCategory,
} from '@/api/community'
import type { MallGoodsItem } from '@/api/goods'
import { toGoodsItem } from './goods'
import { addNotice } from './notices'
import { createRoutes, paged, refuse, reply, textOf } from './routes'
import type { Call, Viewer } from './routes'
import type { Person, World } from './world'
import { commentsOf, postsOf, topicCategories, topicOf, wordsFor, worksOf } from './world/community'
import type { Liked, Post, PostComment } from './world/community'
import { productOf } from './world/goods'
import type { Notice } from './world/notices'
import { findOrder } from './world/orders'
import { knownAs } from './world/records'
import { addGrowth } from './world/rewards'
import { timeText } from './world/time'

export const routes = createRoutes()

const follows = ({ world, user }: Viewer, uid: number) => world.follows.some(({ follower_id, followed_id }) => follower_id === user?.uid && followed_id === uid)
const likesOf = ({ others, likedBy }: Liked, user?: Person) => ({ count_start: others + likedBy.size, relevance_id: user && likedBy.has(user.uid) ? user.uid : '' as const })
const nameOf = ({ world, user }: Viewer, uid: number) => knownAs(world, user?.uid, uid)

function postRecord(viewer: Viewer, post: Post): CommunityPost {
  const { world, user } = viewer
  const { community_id, uid, is_type, title, content, image, video_link, topic_ids, spu_ids, group_id, status, refusal, created_at } = post
  const group = world.groups.get(group_id)?.profile
  const author = nameOf(viewer, uid)
  return {
    community_id,
    uid,
    is_type,
    title,
    content,
    image,
    video_link,
    status,
    refusal,
    ...author && { author },
    ...likesOf(post, user),
    count_reply: commentsOf(world).filter(comment => comment.community_id === community_id).length,
    topic: topic_ids.flatMap(id => topicOf(id) ?? []).map(({ topic_id, topic_name }) => ({ topic_id, topic_name })),
    relevance: mentionedGoods(world, spu_ids),
    ...group && { group_id, group: { group_name: group.group_name, member_count: group.member_count } },
    is_fans: follows(viewer, uid),
    is_author: user?.uid === uid,
    time: wordsFor(created_at, world.now()),
    create_time: timeText(created_at).slice(0, 16),
  }
}

const mentionedGoods = (world: World, ids: readonly number[]): MentionedGoods[] =>
  ids.flatMap(id => productOf(world, id) ?? []).map(product => ({ spu_id: product.product_id, image: product.image, spu: toGoodsItem(world, product) }))

const isShown = ({ status }: Post) => status === 1

const postPage = (call: Pick<Call<Person | undefined>, 'world' | 'user' | 'query'>, posts: Post[]): PostPage =>
  paged(posts, call.query, post => postRecord(call, post))

const newest = (posts: Post[]) => posts.sort((one, other) => other.created_at - one.created_at)

// Feeds

routes.get<PostPage>('community/feed/follow', call =>
  postPage(call, newest(postsOf(call.world).filter(post => isShown(post) && follows(call, post.uid)))))
routes.open.get<PostPage>('community/feed/recommend', call => postPage(call, postsOf(call.world).filter(isShown)))
routes.open.get<PostPage>('community/feed/video', call => postPage(call, postsOf(call.world)
  .filter(post => isShown(post) && post.is_type === 2 && (call.query.tab !== 'follow' || follows(call, post.uid)))))

routes.open.get<PostPage>('community/post/list', (call) => {
  const { keyword = '', topic_id, spu_id, order } = call.query
  const words = keyword.trim().toLowerCase()
  const found = postsOf(call.world).filter(post => isShown(post)
    && (!words || [post.title, post.content, ...post.topic_ids.map(id => topicOf(id)?.topic_name)].join('\n').toLowerCase().includes(words))
    && (!topic_id || post.topic_ids.includes(Number(topic_id)))
    && (!spu_id || post.spu_ids.includes(Number(spu_id))))
  const likes = ({ others, likedBy }: Post) => others + likedBy.size
  return postPage(call, order === 'new' ? newest(found) : found.sort((one, other) => likes(other) - likes(one)))
})
routes.open.get<MallGoodsItem>('community/product/:id', ({ world, params }) =>
  toGoodsItem(world, productOf(world, Number(params.id)) ?? refuse('商品不存在或已下架')))

// Posts

const findPost = ({ world, params }: Pick<Call, 'world' | 'params'>) => postsOf(world).find(({ community_id }) => community_id === Number(params.id))
/** Only the author sees unpublished posts. */
const findSeen = (call: Pick<Call<Person | undefined>, 'world' | 'params' | 'user'>) => {
  const post = findPost(call)
  return post && (isShown(post) || post.uid === call.user?.uid) ? post : undefined
}
const findOwn = (call: Call) => {
  const post = findPost(call) ?? refuse('内容不存在或已删除')
  return post.uid === call.user.uid ? post : refuse('只能管理自己发布的内容')
}

routes.open.get<CommunityPost | null>('community/post/detail/:id', (call) => {
  const post = findSeen(call)
  return post ? postRecord(call, post) : null
})

function readForm({ world, user, body }: Call) {
  const texts = (value: unknown) => (Array.isArray(value) ? value : []).map(String)
  const ids = (value: unknown) => texts(value).map(Number).filter(Boolean)
  const group_id = Number(body.group_id) || 0
  if (group_id && !world.groups.get(group_id)?.members.has(user.uid)) refuse('您不在该群聊中')
  const video_link = group_id ? '' : String(body.video_link ?? '')
  const content = textOf(body.content).slice(0, 1000)
  if (!group_id && !content) refuse('请分享使用心得和体会')
  const image = texts(body.image).slice(0, video_link ? 1 : 9)
  if (!image.length && !video_link) refuse('请添加图片')
  return {
    group_id,
    video_link,
    content,
    image,
    is_type: video_link ? 2 as const : 1 as const,
    title: group_id ? String(body.title ?? '').slice(0, 300) : '',
    topic_ids: ids(body.topic_id).filter(topicOf),
    spu_ids: ids(body.spu_id).filter(id => productOf(world, id)),
    // New posts are reviewed first.
    status: 0 as const,
    refusal: '',
    waits_since: world.now(),
  }
}

routes.post<{ community_id: number }>('community/post/create', (call) => {
  const { world, user } = call
  const posts = postsOf(world)
  const community_id = world.newNumber()
  posts.unshift({ community_id, uid: user.uid, created_at: world.now(), others: 0, likedBy: new Set(), ...readForm(call) })
  addGrowth(world, user.uid, 'member_community_num')
  return reply('发布成功', { community_id })
})

routes.post<{ community_id: number }>('community/post/update/:id', (call) => {
  const post = Object.assign(findOwn(call), readForm(call))
  return reply('保存成功', { community_id: post.community_id })
})

routes.delete('community/post/delete/:id', (call) => {
  const posts = postsOf(call.world)
  posts.splice(posts.indexOf(findOwn(call)), 1)
  return reply('删除成功')
})

function like({ likedBy, uid }: Liked & { uid: number }, { world, user, body }: Call) {
  const before = likedBy.size
  if (Number(body.status)) likedBy.add(user.uid)
  else likedBy.delete(user.uid)
  const author = world.people.get(uid)
  if (author) author.like_count += likedBy.size - before
  return reply(Number(body.status) ? '点赞成功' : '取消点赞成功')
}

routes.post('community/post/like/:id', (call) => {
  const post = findSeen(call) ?? refuse('内容不存在或已删除')
  if (Number(call.body.status) && !post.likedBy.has(call.user.uid)) notifyAbout(call, post, { uid: post.uid, notice_type: 3 })
  return like(post, call)
})

/** Notifies a user, except about their own actions. */
function notifyAbout({ world, user }: Call, post: Post, details: Pick<Notice, 'uid' | 'notice_type'> & Partial<Notice>) {
  if (details.uid === user.uid && details.notice_type !== 1) return
  const { community_id, uid, is_type, image } = post
  addNotice(world, { pk_type: 3, comment_id: 0, is_creator: 0, notice: '', reply_uid: user.uid, product: { id: community_id, uid, community_id, is_type: is_type === 1 ? 1 : 0, main_img: image[0] ?? '' }, ...details })
}

routes.get<MentionedGoods[]>('community/order/goods/:id', ({ world, user, params }) =>
  mentionedGoods(world, (findOrder(world, user.uid, params.id) ?? refuse('订单不存在')).lines.map(({ product_id }) => product_id)))

routes.open.get<TopicCategory[]>('community/topic/list', () => topicCategories)

/** Simulates the review: approves posts after 20 seconds. */
routes.everySecond(({ world }) => {
  for (const post of postsOf(world)) if (post.status === 0 && post.waits_since && world.now() - post.waits_since > 20) post.status = 1
})

// Comments

function commentRecord(viewer: Viewer, comment: PostComment): CommunityComment {
  const { world, user } = viewer
  const author = nameOf(viewer, comment.uid)
  const answered = comment.to && nameOf(viewer, comment.to)
  return {
    reply_id: comment.reply_id,
    content: comment.content,
    create_time: wordsFor(comment.created_at, world.now()),
    ...author && { author },
    ...answered && { reply: { nickname: answered.nickname } },
    ...likesOf(comment, user),
  }
}

routes.open.get<CommunityCommentPage>('community/reply/list/:id', (call) => {
  const post = findSeen(call) ?? refuse('内容不存在或已删除')
  const all = commentsOf(call.world).filter(({ community_id }) => community_id === post.community_id)
  const { list, count } = paged(all.filter(({ parent }) => !parent).sort((one, other) => other.created_at - one.created_at || other.reply_id - one.reply_id), call.query)
  const children = (parent: number) => all.filter(comment => comment.parent === parent).map(comment => commentRecord(call, comment))
  return { all: all.length, count, list: list.map(comment => ({ ...commentRecord(call, comment), children: children(comment.reply_id) })) }
})

routes.post<CommunityComment>('community/reply/create/:id', (call) => {
  const { world, user, body } = call
  const post = findSeen(call) ?? refuse('内容不存在或已删除')
  if (!isShown(post)) refuse('内容审核通过后才能评论')
  const content = textOf(body.content) || refuse('请输入评论内容')
  const comments = commentsOf(world)
  const id = Number(body.reply_id)
  const answered = id ? comments.find(({ reply_id, community_id }) => reply_id === id && community_id === post.community_id) ?? refuse('评论已删除') : undefined
  const comment: PostComment = {
    reply_id: world.newNumber(),
    community_id: post.community_id,
    uid: user.uid,
    parent: answered?.parent || (answered?.reply_id ?? 0),
    to: answered?.parent ? answered.uid : 0,
    content,
    created_at: world.now(),
    others: 0,
    likedBy: new Set(),
  }
  comments.push(comment)

  const to = answered?.uid ?? post.uid
  const details = { comment_id: comment.reply_id, notice: content }
  notifyAbout(call, post, { ...details, uid: user.uid, notice_type: 1, reply_uid: to })
  notifyAbout(call, post, { ...details, uid: to, notice_type: 2, is_creator: to === post.uid ? 1 : 0 })
  return reply('评论成功', commentRecord(call, comment))
})

const findComment = ({ world, params }: Call) => commentsOf(world).find(({ reply_id }) => reply_id === Number(params.id)) ?? refuse('评论已删除')

routes.post('community/reply/like/:id', (call) => {
  const comment = findComment(call)
  const post = postsOf(call.world).find(({ community_id }) => community_id === comment.community_id)
  if (post && Number(call.body.status) && !comment.likedBy.has(call.user.uid)) notifyAbout(call, post, { uid: comment.uid, notice_type: 3, comment_id: comment.reply_id })
  return like(comment, call)
})

/** Deletes a comment and its replies. */
routes.delete('community/reply/delete/:id', (call) => {
  const { reply_id, uid } = findComment(call)
  if (uid !== call.user.uid) refuse('只能删除自己的评论')
  const comments = commentsOf(call.world)
  const left = comments.filter(comment => comment.reply_id !== reply_id && comment.parent !== reply_id)
  comments.splice(0, comments.length, ...left)
  return reply('删除成功')
})

// Authors

const authorRecord = (viewer: Viewer, uid: number): AuthorCounts | undefined => {
  const author = nameOf(viewer, uid)
  return author && {
    ...author,
    count_content: worksOf(viewer.world, uid).length,
    count_fans: viewer.world.follows.filter(({ followed_id }) => followed_id === uid).length,
  }
}

routes.open.get<{ list: FoundAuthor[], count: number }>('community/author/list', (call) => {
  const { world, query } = call
  const words = textOf(query.keyword)
  const writers = new Set(postsOf(world).filter(isShown).map(({ uid }) => uid))
  const found = [...writers].filter(uid => `${world.people.get(uid)?.nickname}${world.people.get(uid)?.user_desc}`.includes(words))
  return paged(found, query, uid => ({ author: authorRecord(call, uid)!, is_fans: follows(call, uid) }))
})

routes.get<{ list: FollowedAuthor[], count: number }>('community/author/follows', (call) => {
  const followed = call.world.follows.filter(({ follower_id }) => follower_id === call.user.uid).reverse()
  return paged(followed, call.query, ({ followed_id }) => ({ focus: authorRecord(call, followed_id), is_fans: false }))
})

routes.get<{ list: FanRow[], count: number }>('community/author/fans', (call) => {
  const fans = call.world.follows.filter(({ followed_id }) => followed_id === call.user.uid).reverse()
  return paged(fans, call.query, ({ follower_id }) => ({ fans: authorRecord(call, follower_id), is_start: follows(call, follower_id) }))
})

routes.open.get<AuthorCounts & { is_self: boolean }>('community/author/info/:id', (call) => {
  const uid = Number(call.params.id)
  return { ...authorRecord(call, uid) ?? refuse('用户不存在'), is_self: uid === call.user?.uid }
})

/** Authors also see their own posts that are under review, refused or taken down. */
routes.open.get<PostPage>('community/author/posts/:id', (call) => {
  const uid = Number(call.params.id)
  return postPage(call, newest(postsOf(call.world).filter(post => post.uid === uid && (isShown(post) || uid === call.user?.uid))))
})

routes.get<PostPage>('community/author/liked', call =>
  postPage(call, newest(postsOf(call.world).filter(post => isShown(post) && post.likedBy.has(call.user.uid)))))
