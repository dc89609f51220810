import { ifMatches, withReadBack } from '@/session/lostReply'
import { HttpClient } from '@/session/request'
import type { MallGoodsItem } from './goods'
import { path } from './parameters'
import type { Id, List, Paging } from './parameters'

interface PostAuthor {
  uid: number
  nickname: string
  avatar: string
  /** Icon of the user's level. */
  member?: { brokerage_icon?: string }
}

interface PostTopic {
  /** @also id */
  topic_id: number
  topic_name: string
}

/** A product that a post mentions. The server also calls a product `spu`. */
export interface MentionedGoods {
  /** @also spu.spu_id spu.product_id */
  spu_id: Id
  /** @also spu.image */
  image: string
  /** Missing if the server only has the picture. */
  spu?: MallGoodsItem
}

export interface CommunityPost {
  community_id: number
  uid: number
  author?: PostAuthor
  /** Only posts in groups have a title. */
  title: string
  content: string
  /** The first picture is the cover. */
  image: string[]
  video_link: string
  /** 1: pictures and text, 2: video. */
  is_type: 1 | 2
  topic: PostTopic[]
  relevance: MentionedGoods[]
  group_id?: number
  group?: { group_name: string; member_count?: number }
  /** 1: published, 0: under review, -1: refused, -2: taken down. */
  status?: 1 | 0 | -1 | -2
  /** Why it was refused or taken down. */
  refusal: string
  /** Number of likes. */
  count_start: number
  /** Number of comments. */
  count_reply: number
  /** Set if the viewer likes the post. */
  relevance_id?: number | ''
  /** Whether the viewer follows the author. `is_author`: whether the viewer is the author. */
  is_fans?: boolean
  is_author?: boolean
  /** Publishing time as a text, such as 2小时前. */
  time: string
  /** Publishing time with its date. @also time */
  create_time: string
}

/** The editable fields of a post. */
export interface CommunityPostForm {
  /** At most nine pictures. The first one is the cover. */
  image: string[]
  content: string
  topic_id: Id[]
  spu_id: Id[]
  video_link: string
  title?: string
  /** The order whose products the post mentions. */
  order_id?: Id
  is_type: 1 | 2
  group_id?: Id
}

export type PostPage = List<CommunityPost>

// `graphic`, `plant` and `article` in names mean a post. Others rely on these names.

// Feeds

export const getFollowedPosts = (paging: Paging) => HttpClient.get<PostPage>('community/feed/follow', paging)
export const getRecommendedPosts = (paging: Paging) =>
  HttpClient.get<PostPage>('community/feed/recommend', paging, { noAuth: true })
/** Posts with a video, by followed authors or by all. */
export const getVideoPosts = (query: Paging & { tab: 'follow' | 'recommend' }) =>
  HttpClient.get<PostPage>('community/feed/video', query, { noAuth: true })

type PostSortOrder = 'hot' | 'new'

/** Finds posts by keyword, topic or product. */
export const graphicLstApi = (
  query: Paging & { keyword?: string; topic_id?: Id; spu_id?: Id; order?: PostSortOrder },
) => HttpClient.get<PostPage>('community/post/list', query, { noAuth: true })
/** The product that a list of posts is about. */
export const graphicProApi = (spuId: Id) =>
  HttpClient.get<MallGoodsItem>(path`community/product/${spuId}`, {}, { noAuth: true })

// A post

/** A post. Null if it doesn't exist or the viewer may not see it. */
export const plantDetailApi = (postId: Id) =>
  HttpClient.get<CommunityPost | null>(path`community/post/detail/${postId}`, {}, { noAuth: true })
export const createPlantApi = (post: CommunityPostForm) =>
  HttpClient.post<{ community_id: number }>('community/post/create', post)
export const updatePlantApi = (postId: Id, post: CommunityPostForm) =>
  withReadBack(HttpClient.post<{ community_id: number }>(path`community/post/update/${postId}`, post), async () => {
    const { data } = await plantDetailApi(postId)
    // Throws if the post is gone: the outcome then counts as unknown.
    return ifMatches(toComparable(data!), toComparable(post)) && data!
  })

/**
 * The common fields of a saved post and an edited one, to compare them. Without whitespace, because the server may
 * change it.
 */
const toComparable = ({ content, image, video_link, title, ...links }: CommunityPost | CommunityPostForm) => ({
  title,
  video_link,
  content: content.replace(/\s/g, ''),
  image: String(image),
  topic_id: 'topic_id' in links ? links.topic_id : links.topic.map(({ topic_id }) => topic_id),
  spu_id: 'spu_id' in links ? links.spu_id : links.relevance.map(({ spu_id }) => spu_id),
})

export const deletePost = (postId: Id) => HttpClient.delete(path`community/post/delete/${postId}`)
/** Likes a post (1) or removes the like (0). */
export const graphicStartApi = (postId: Id, { status }: { status: 0 | 1 }) =>
  HttpClient.post(path`community/post/like/${postId}`, { status })
/** Products of an order in the mall, to mention them in a post. */
export const orderAssociatePlantApi = (orderId: Id) =>
  HttpClient.getList<MentionedGoods>(path`community/order/goods/${orderId}`)

export interface TopicCategory {
  category_id: number
  cate_name: string
  children: (PostTopic & { pic: string })[]
}

export const getTopics = () => HttpClient.getList<TopicCategory>('community/topic/list', {}, { noAuth: true })

// Comments

/** A comment on a post, or a reply to a comment. */
export interface CommunityComment {
  reply_id: number
  author?: Omit<PostAuthor, 'member'>
  content: string
  create_time: string
  /** Set if the viewer likes the comment. */
  relevance_id?: number | ''
  /** Number of likes. */
  count_start: number
  /** The user that a reply answers. */
  reply?: { nickname: string }
  /** Missing in replies. */
  children?: CommunityComment[]
}

/** `all` includes replies. */
export interface CommunityCommentPage extends List<CommunityComment> {
  all: number
}

export const getPostComments = (postId: Id, paging: Paging) =>
  HttpClient.get<CommunityCommentPage>(path`community/reply/list/${postId}`, paging, { noAuth: true })
/** Writes a comment on a post, or a reply to the comment `reply_id` (0: none). Some servers return null. */
export const replyCreateApi = (postId: Id, comment: { content: string; reply_id: Id }) =>
  HttpClient.post<CommunityComment | null>(path`community/reply/create/${postId}`, comment)
export const replyDeleteApi = (replyId: Id) => HttpClient.delete(path`community/reply/delete/${replyId}`)
/** Likes a comment (1) or removes the like (0). */
export const likeComment = (replyId: Id, { status }: { status: 0 | 1 }) =>
  HttpClient.post(path`community/reply/like/${replyId}`, { status })

// Authors

export interface AuthorCounts extends Omit<PostAuthor, 'member'> {
  /** Number of posts. `count_fans`: number of followers. */
  count_content: number
  count_fans: number
}

/**
 * Search results, followed authors and followers name their fields differently.
 * `focus` and `fans` are missing if the account was deleted.
 */
export interface FoundAuthor {
  author: AuthorCounts
  is_fans: boolean
}
/** Here, `is_fans` true means that the viewer has unfollowed the author. */
export interface FollowedAuthor {
  focus?: AuthorCounts
  is_fans: boolean
}
/** `is_start`: whether the viewer follows this follower, too. */
export interface Follower {
  fans?: AuthorCounts
  is_start: boolean
}

export const findAuthors = (query: Paging & { keyword: string }) =>
  HttpClient.get<List<FoundAuthor>>('community/author/list', query, { noAuth: true })
export const getFollowedAuthors = (paging: Paging) =>
  HttpClient.get<List<FollowedAuthor>>('community/author/follows', paging)
export const getFans = (paging: Paging) => HttpClient.get<List<Follower>>('community/author/fans', paging)

/** An author's profile. `is_self`: the viewer's own. */
export const userInfoApi = (uid: Id) =>
  HttpClient.get<AuthorCounts & { is_self: boolean }>(path`community/author/info/${uid}`, {}, { noAuth: true })
/** Posts of an author. An empty `is_type` stands for pictures and videos. */
export const userArticleLst = (uid: Id, query: Paging & { is_type: '' }) =>
  HttpClient.get<PostPage>(path`community/author/posts/${uid}`, query, { noAuth: true })
/** Posts that the viewer likes. Here, `is_type` 1 includes videos. */
export const starArticleLst = (query: Paging & { is_type: 1 }) =>
  HttpClient.get<PostPage>('community/author/liked', query)
