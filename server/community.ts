/*
 * Serves the community: feeds and search, posts, likes, comments and author pages. Posts and
 * comments live in arrays shared through `world`, which the routes change in place, while the
 * record functions shape them for one viewer, who is undefined when a public route is called
 * without a login. A new or edited post starts unpublished, and the job that runs every second
 * publishes it later. Likes and comments also create notices, and likes change the author's total.
 */
import type {
  AuthorCounts,
  CommunityComment,
  CommunityCommentPage,
  CommunityPost,
  Follower,
  FollowedAuthor,
  FoundAuthor,
  MentionedGoods,
  PostPage,
  TopicCategory,
} from '@/api/community'
import type { MallGoodsItem } from '@/api/goods'
import { toGoodsItem } from './goods'
import { addNotice } from './notices'
import { createRoutes, paged, refuse, reply, toTrimmedText } from './routes'
import type { Call, ViewerContext } from './routes'
import type { Person, World } from './world'
import { commentsOf, postsOf, topicCategories, findTopic, formatRelativeTime, isPublished } from './world/community'
import type { Likes, Post, PostComment } from './world/community'
import { productOf } from './world/goods'
import { noticeTypes } from './world/notices'
import type { Notice } from './world/notices'
import { findOrder } from './world/orders'
import { shortPersonRecord } from './world/records'
import { addGrowthValue } from './world/rewards'
import { formatTime } from './world/time'

export const routes = createRoutes()

/**
 * False for a viewer who isn't logged in, since an undefined id equals no follower's.
 */
const isFollowing = ({ world, user }: ViewerContext, uid: number) =>
  world.follows.some(({ follower_id, followed_id }) => follower_id === user?.uid && followed_id === uid)
/**
 * Likes have two parts: a plain number, and the ids of users whose likes can be withdrawn. 12
 * others and 3 ids make 15.
 */
const countLikes = ({ otherLikeCount, likedBy }: Likes) => otherLikeCount + likedBy.size
/** `count_start` is the number of likes. `relevance_id` is set if the user is among them. */
const likeFields = (likes: Likes, user?: Person) => ({
  count_start: countLikes(likes),
  relevance_id: user && likes.likedBy.has(user.uid) ? user.uid : ('' as const),
})
const getAuthor = ({ world, user }: ViewerContext, uid: number) => shortPersonRecord(world, user?.uid, uid)

/**
 * The result depends on the viewer: `relevance_id`, `is_fans` and `is_author` differ between
 * users. `count_reply` includes replies to comments.
 */
function postRecord(context: ViewerContext, post: Post): CommunityPost {
  const { world, user } = context
  const {
    community_id,
    uid,
    is_type,
    title,
    content,
    image,
    video_link,
    topic_ids,
    spu_ids,
    group_id,
    status,
    refusal,
    created_at,
  } = post
  // If no group is found, the record has neither `group_id` nor `group`.
  const group = world.groups.get(group_id)?.profile
  const author = getAuthor(context, uid)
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
    ...(author && { author }),
    ...likeFields(post, user),
    count_reply: commentsOf(world).filter(comment => comment.community_id === community_id).length,
    topic: topic_ids.flatMap(id => findTopic(id) ?? []).map(({ topic_id, topic_name }) => ({ topic_id, topic_name })),
    relevance: mentionedGoods(world, spu_ids),
    ...(group && { group_id, group: { group_name: group.group_name, member_count: group.member_count } }),
    is_fans: isFollowing(context, uid), // whether the viewer follows the author
    is_author: user?.uid === uid,
    time: formatRelativeTime(created_at, world.now()),
    create_time: formatTime(created_at).slice(0, 16),
  }
}

/** Without deleted products. */
const mentionedGoods = (world: World, ids: readonly number[]): MentionedGoods[] =>
  ids
    .flatMap(id => productOf(world, id) ?? [])
    .map(product => ({ spu_id: product.product_id, image: product.image, spu: toGoodsItem(world, product) }))

const postPage = (call: Pick<Call<Person | undefined>, 'world' | 'user' | 'query'>, posts: Post[]): PostPage =>
  paged(posts, call.query, post => postRecord(call, post))

/**
 * Sorts in place, so callers pass a filtered copy. Passing the shared array itself would change
 * the order that the recommended feed relies on.
 */
const sortNewestFirst = (posts: Post[]) => posts.sort((one, other) => other.created_at - one.created_at)

// Feeds

routes.get<PostPage>('community/feed/follow', call =>
  postPage(call, sortNewestFirst(postsOf(call.world).filter(post => isPublished(post) && isFollowing(call, post.uid)))),
)
// Keeps the order of the shared array, where new posts are put at the front.
routes.public.get<PostPage>('community/feed/recommend', call => postPage(call, postsOf(call.world).filter(isPublished)))
routes.public.get<PostPage>('community/feed/video', call => {
  const videos = postsOf(call.world).filter(post => isPublished(post) && post.is_type === 2)
  // The 'follow' tab is empty for viewers who aren't logged in, because `isFollowing` is false for
  // them.
  return postPage(call, call.query.tab === 'follow' ? videos.filter(({ uid }) => isFollowing(call, uid)) : videos)
})

routes.public.get<PostPage>('community/post/list', call => {
  const { keyword = '', topic_id, spu_id, order } = call.query
  const searchText = keyword.trim().toLowerCase()
  // The line breaks keep a search text from matching across the end of the title and the start of
  // the content. A topic that isn't found adds no text.
  const getText = ({ title, content, topic_ids }: Post) =>
    [title, content, ...topic_ids.map(id => findTopic(id)?.topic_name)].join('\n').toLowerCase()
  // The conditions add up, and a missing topic or product doesn't restrict the result. Filtering
  // also makes the copy that is sorted below.
  const posts = postsOf(call.world).filter(
    post =>
      isPublished(post) &&
      getText(post).includes(searchText) &&
      (!topic_id || post.topic_ids.includes(Number(topic_id))) &&
      (!spu_id || post.spu_ids.includes(Number(spu_id))),
  )
  if (order === 'new') sortNewestFirst(posts)
  else posts.sort((one, other) => countLikes(other) - countLikes(one))
  return postPage(call, posts)
})

routes.public.get<MallGoodsItem>('community/product/:id', ({ world, params }) =>
  toGoodsItem(world, productOf(world, Number(params.id)) ?? refuse('商品不存在或已下架')),
)

// Posts

const findPost = ({ world, params }: Pick<Call, 'world' | 'params'>) =>
  postsOf(world).find(({ community_id }) => community_id === Number(params.id))
/** Only the author sees unpublished posts. */
const findVisiblePost = (call: Pick<Call<Person | undefined>, 'world' | 'params' | 'user'>) => {
  // Returns undefined instead of refusing, because the detail route answers with null while likes
  // and comments refuse.
  const post = findPost(call)
  return post && (isPublished(post) || post.uid === call.user?.uid) ? post : undefined
}
/**
 * Works for posts in any status, so authors can edit or delete a post that is still under review.
 */
const findOwnPost = (call: Call) => {
  const post = findPost(call) ?? refuse('内容不存在或已删除')
  return post.uid === call.user.uid ? post : refuse('只能管理自己发布的内容')
}

routes.public.get<CommunityPost | null>('community/post/detail/:id', call => {
  const post = findVisiblePost(call)
  return post ? postRecord(call, post) : null
})

/** Reads and checks a new or edited post. Posts in a group have a title and no video, and need no text. */
function readPostForm({ world, user, body }: Call) {
  const readTexts = (value: unknown) => (Array.isArray(value) ? value : []).map(String)
  const readIds = (value: unknown) => readTexts(value).map(Number).filter(Boolean)
  const group_id = Number(body.group_id) || 0
  // An unknown group is refused in the same way as a group that the user isn't in.
  if (group_id && !world.groups.get(group_id)?.members.has(user.uid)) refuse('您不在该群聊中')
  // Dropping the link here makes the code below treat a group post as a picture post, which
  // therefore needs an image.
  const video_link = group_id ? '' : String(body.video_link ?? '')
  const content = toTrimmedText(body.content).slice(0, 1000)
  if (!group_id && !content) refuse('请分享使用心得和体会')
  // A video keeps one image at most, other posts keep nine. Further images are dropped without a
  // message.
  const image = readTexts(body.image).slice(0, video_link ? 1 : 9)
  if (!image.length && !video_link) refuse('请添加图片')
  return {
    group_id,
    video_link,
    content,
    image,
    is_type: video_link ? (2 as const) : (1 as const),
    title: group_id ? String(body.title ?? '').slice(0, 300) : '',
    topic_ids: readIds(body.topic_id).filter(findTopic),
    spu_ids: readIds(body.spu_id).filter(id => productOf(world, id)),
    // New and edited posts are reviewed first.
    status: 0 as const,
    refusal: '',
    reviewStartedAt: world.now(),
  }
}

routes.post<{ community_id: number }>('community/post/create', call => {
  const { world, user } = call
  const posts = postsOf(world)
  const community_id = world.createId()
  // The form is read before `unshift` runs, so a refused form adds nothing. Adding at the front
  // keeps new posts first in the feeds that don't sort.
  posts.unshift({
    community_id,
    uid: user.uid,
    created_at: world.now(),
    otherLikeCount: 0,
    likedBy: new Set(),
    ...readPostForm(call),
  })
  // Granted when the post is created, without waiting for the review.
  addGrowthValue(world, user.uid, 'member_community_num')
  return reply('发布成功', { community_id })
})

routes.post<{ community_id: number }>('community/post/update/:id', call => {
  // Both arguments are evaluated before anything is assigned, so a refusal leaves the post as it
  // was. Each form field is replaced, even one missing from the request. The likes and creation
  // time stay, but the status returns to 0, which takes a published post out of the feeds until it
  // is approved again.
  const post = Object.assign(findOwnPost(call), readPostForm(call))
  return reply('保存成功', { community_id: post.community_id })
})

routes.delete('community/post/delete/:id', call => {
  const posts = postsOf(call.world)
  // `findOwnPost` refuses before `splice` runs. Otherwise an index of -1 would remove the last
  // post in the array.
  posts.splice(posts.indexOf(findOwnPost(call)), 1)
  return reply('删除成功')
})

/** Adds or removes the user's like, and updates the author's total. */
function setLike({ likedBy, uid }: Likes & { uid: number }, { world, user, body }: Call) {
  // The author's total changes by the difference in size, which is 1, -1 or 0. Liking twice leaves
  // the set at, say, 5, so the second request adds 0.
  const countBefore = likedBy.size
  if (Number(body.status)) likedBy.add(user.uid)
  else likedBy.delete(user.uid)
  const author = world.people.get(uid)
  if (author) author.like_count += likedBy.size - countBefore
  return reply(Number(body.status) ? '点赞成功' : '取消点赞成功')
}

routes.post('community/post/like/:id', call => {
  const post = findVisiblePost(call) ?? refuse('内容不存在或已删除')
  // Has to run before `setLike`, which adds the user to `likedBy`. Afterwards this check would
  // fail for a new like and no notice would be sent.
  if (Number(call.body.status) && !post.likedBy.has(call.user.uid))
    notifyAbout(call, post, { uid: post.uid, notice_type: noticeTypes.like })
  return setLike(post, call)
})

/** Adds an entry to the message centre of `details.uid`. The user who acts only gets one for their own comment. */
function notifyAbout(
  { world, user }: Call,
  post: Post,
  details: Pick<Notice, 'uid' | 'notice_type'> & Partial<Notice>,
) {
  if (details.uid === user.uid && details.notice_type !== noticeTypes.ownComment) return
  // This `uid` is the post's author, while the recipient's is in `details`. `details` comes last
  // below so that it can replace defaults such as `reply_uid` and `comment_id`.
  const { community_id, uid, is_type, image } = post
  // `pk_type` 3 is a post. The `is_type` of a video is 2 in posts, but 0 in notices.
  addNotice(world, {
    pk_type: 3,
    comment_id: 0,
    is_creator: 0,
    notice: '',
    reply_uid: user.uid,
    product: { id: community_id, uid, community_id, is_type: is_type === 1 ? 1 : 0, main_img: image[0] ?? '' },
    ...details,
  })
}

routes.get<MentionedGoods[]>('community/order/goods/:id', ({ world, user, params }) =>
  mentionedGoods(
    world,
    findOrder(world, user.uid, params.id).lines.map(({ product_id }) => product_id),
  ),
)

routes.public.get<TopicCategory[]>('community/topic/list', () => topicCategories)

/** Simulates the review: approves posts after 20 seconds. */
routes.everySecond(({ world }) => {
  // The limit is exclusive: a review started at 100 is still open at 120 and ends at 121. An edit
  // sets `reviewStartedAt` again, so the wait starts over.
  for (const post of postsOf(world))
    if (post.status === 0 && post.reviewStartedAt && world.now() - post.reviewStartedAt > 20) post.status = 1
})

// Comments

function commentRecord(context: ViewerContext, comment: PostComment): CommunityComment {
  const { world, user } = context
  const author = getAuthor(context, comment.uid)
  // `replyToUid` is 0 unless the comment answers a reply. Spreading the resulting 0 below adds no
  // field.
  const repliedUser = comment.replyToUid && getAuthor(context, comment.replyToUid)
  return {
    reply_id: comment.reply_id,
    content: comment.content,
    create_time: formatRelativeTime(comment.created_at, world.now()),
    ...(author && { author }),
    ...(repliedUser && { reply: { nickname: repliedUser.nickname } }),
    ...likeFields(comment, user),
  }
}

routes.public.get<CommunityCommentPage>('community/reply/list/:id', call => {
  const post = findVisiblePost(call) ?? refuse('内容不存在或已删除')
  // Includes replies, which `all` counts and `getReplies` searches.
  const postComments = commentsOf(call.world).filter(({ community_id }) => community_id === post.community_id)
  // Pages consist of top-level comments, so a comment is never separated from its replies.
  // `reply_id` settles the order of comments created at the same time.
  const { list, count } = paged(
    postComments
      .filter(({ parentId }) => !parentId)
      .sort((one, other) => other.created_at - one.created_at || other.reply_id - one.reply_id),
    call.query,
  )
  // Replies keep the order of the shared array, where new ones are added at the end. They
  // therefore run from old to new, unlike the top-level comments.
  const getReplies = (parentId: number) =>
    postComments.filter(comment => comment.parentId === parentId).map(comment => commentRecord(call, comment))
  return {
    all: postComments.length,
    count,
    list: list.map(comment => ({ ...commentRecord(call, comment), children: getReplies(comment.reply_id) })),
  }
})

routes.post<CommunityComment>('community/reply/create/:id', call => {
  const { world, user, body } = call
  const post = findVisiblePost(call) ?? refuse('内容不存在或已删除')
  // Needed in addition to the check above, which lets authors through to their own unpublished
  // posts.
  if (!isPublished(post)) refuse('内容审核通过后才能评论')
  const content = toTrimmedText(body.content) || refuse('请输入评论内容')
  const comments = commentsOf(world)
  const id = Number(body.reply_id)
  // The comment must belong to this post, otherwise a reply could be attached to a comment under
  // another one. Without an id, the new comment is a top-level one.
  const repliedComment = id
    ? (comments.find(({ reply_id, community_id }) => reply_id === id && community_id === post.community_id) ??
      refuse('评论已删除'))
    : undefined
  // Keeps comments two levels deep, which listing and deleting rely on. If comment 10 is
  // top-level, a reply 11 to it gets `parentId` 10 and `replyToUid` 0. A reply to 11 also gets
  // `parentId` 10, and `replyToUid` is the author of 11.
  const comment: PostComment = {
    reply_id: world.createId(),
    community_id: post.community_id,
    uid: user.uid,
    // A reply to a reply belongs to the same top-level comment.
    parentId: repliedComment?.parentId || (repliedComment?.reply_id ?? 0),
    // Only a reply to another reply names the user it answers.
    replyToUid: repliedComment?.parentId ? repliedComment.uid : 0,
    content,
    created_at: world.now(),
    otherLikeCount: 0,
    likedBy: new Set(),
  }
  comments.push(comment)

  // A reply concerns the author of the comment it answers, not the author of the post.
  const recipientId = repliedComment?.uid ?? post.uid
  const details = { comment_id: comment.reply_id, notice: content }
  // The writer's own entry. `reply_uid` is replaced here, so that it names the person addressed
  // instead of the writer.
  notifyAbout(call, post, { ...details, uid: user.uid, notice_type: noticeTypes.ownComment, reply_uid: recipientId })
  // `notifyAbout` drops this entry if the writers answer themselves, so they get just the one
  // above.
  notifyAbout(call, post, {
    ...details,
    uid: recipientId,
    notice_type: noticeTypes.receivedComment,
    is_creator: recipientId === post.uid ? 1 : 0,
  })
  return reply('评论成功', commentRecord(call, comment))
})

const findComment = ({ world, params }: Call) =>
  commentsOf(world).find(({ reply_id }) => reply_id === Number(params.id)) ?? refuse('评论已删除')

routes.post('community/reply/like/:id', call => {
  const comment = findComment(call)
  // Deleting a post leaves its comments in place, so there may be no post. The like then counts
  // without a notice.
  const post = postsOf(call.world).find(({ community_id }) => community_id === comment.community_id)
  if (post && Number(call.body.status) && !comment.likedBy.has(call.user.uid))
    notifyAbout(call, post, { uid: comment.uid, notice_type: noticeTypes.like, comment_id: comment.reply_id })
  return setLike(comment, call)
})

/** Deletes a comment and its replies. */
routes.delete('community/reply/delete/:id', call => {
  const { reply_id, uid } = findComment(call)
  if (uid !== call.user.uid) refuse('只能删除自己的评论')
  const comments = commentsOf(call.world)
  const remaining = comments.filter(comment => comment.reply_id !== reply_id && comment.parentId !== reply_id)
  // Changes the shared array in place, because assigning a new array to the local variable would
  // leave the stored comments as they were.
  comments.splice(0, comments.length, ...remaining)
  return reply('删除成功')
})

// Authors

const authorRecord = (context: ViewerContext, uid: number): AuthorCounts | undefined => {
  // Stays undefined if there is no record for the person. The count of posts covers published
  // ones, even when authors look at their own page.
  const author = getAuthor(context, uid)
  return (
    author && {
      ...author,
      count_content: postsOf(context.world).filter(post => post.uid === uid && isPublished(post)).length,
      count_fans: context.world.follows.filter(({ followed_id }) => followed_id === uid).length,
    }
  )
}

routes.public.get<{ list: FoundAuthor[]; count: number }>('community/author/list', call => {
  const { world, query } = call
  const searchText = toTrimmedText(query.keyword)
  // People without a published post can't be found here. The set keeps authors of several posts
  // from appearing more than once.
  const authorIds = new Set(
    postsOf(world)
      .filter(isPublished)
      .map(({ uid }) => uid),
  )
  const matchingIds = [...authorIds].filter(uid =>
    `${world.people.get(uid)?.nickname}${world.people.get(uid)?.user_desc}`.includes(searchText),
  )
  return paged(matchingIds, query, uid => ({ author: authorRecord(call, uid)!, is_fans: isFollowing(call, uid) }))
})

routes.get<{ list: FollowedAuthor[]; count: number }>('community/author/follows', call => {
  // `filter` returns a new array, so `reverse` doesn't touch the shared list of follows.
  const followed = call.world.follows.filter(({ follower_id }) => follower_id === call.user.uid).reverse()
  // Only in this list, true means that the user has unfollowed the author.
  return paged(followed, call.query, ({ followed_id }) => ({ focus: authorRecord(call, followed_id), is_fans: false }))
})

routes.get<{ list: Follower[]; count: number }>('community/author/fans', call => {
  // The opposite direction of the list above: here the user is the one followed, and `is_start`
  // tells whether they follow the fan back.
  const fans = call.world.follows.filter(({ followed_id }) => followed_id === call.user.uid).reverse()
  return paged(fans, call.query, ({ follower_id }) => ({
    fans: authorRecord(call, follower_id),
    is_start: isFollowing(call, follower_id),
  }))
})

routes.public.get<AuthorCounts & { is_self: boolean }>('community/author/info/:id', call => {
  const uid = Number(call.params.id)
  // `is_self` is false without a login, since an undefined id equals no author's.
  return { ...(authorRecord(call, uid) ?? refuse('用户不存在')), is_self: uid === call.user?.uid }
})

/** Authors also see their own posts that are under review, refused or taken down. */
routes.public.get<PostPage>('community/author/posts/:id', call => {
  const uid = Number(call.params.id)
  return postPage(
    call,
    sortNewestFirst(
      postsOf(call.world).filter(post => post.uid === uid && (isPublished(post) || uid === call.user?.uid)),
    ),
  )
})

// A liked post disappears from this list while an edit is under review and returns once it is
// approved, because editing keeps `likedBy`.
routes.get<PostPage>('community/author/liked', call =>
  postPage(
    call,
    sortNewestFirst(postsOf(call.world).filter(post => isPublished(post) && post.likedBy.has(call.user.uid))),
  ),
)
