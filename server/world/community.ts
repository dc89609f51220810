import type { World } from '.'
import { seedComments, seedPosts, seedTopics } from './seed/community'
import { getMidnight, formatTime } from './time'
import { worldState } from './worldState'

/** Who likes a record: the users in `likedBy`, and a number of others who aren't known by id. */
export interface Likes {
  otherLikeCount: number
  likedBy: Set<number>
}

export interface Post extends Likes {
  community_id: number
  uid: number
  /** 1: pictures and text, 2: video. */
  is_type: 1 | 2
  title: string
  content: string
  image: string[]
  video_link: string
  topic_ids: number[]
  /** Ids of the products that the post shows. */
  spu_ids: number[]
  group_id: number
  /** 1: published, 0: under review, -1: refused, -2: taken down. */
  status: 1 | 0 | -1 | -2
  refusal: string
  created_at: number
  /** Start of the review. */
  reviewStartedAt?: number
}

export interface PostComment extends Likes {
  reply_id: number
  community_id: number
  uid: number
  /** The comment that a reply belongs to. 0: top-level comment. */
  parentId: number
  /** The user that a reply answers, if it isn't the comment's author. */
  replyToUid: number
  content: string
  created_at: number
}

export interface Topic {
  topic_id: number
  topic_name: string
  pic: string
}

export const topicCategories = seedTopics()
const topics = new Map(topicCategories.flatMap(({ children }) => children).map(topic => [topic.topic_id, topic]))
export const findTopic = (id: number) => topics.get(id)

const posts = worldState('posts', seedPosts)
const comments = worldState('post comments', world => seedComments(world, posts.of(world)))

/** Newest first. */
export const postsOf = (world: World) => posts.of(world)
export const commentsOf = (world: World) => comments.of(world)

export const isPublished = ({ status }: Post) => status === 1

/** Such as 刚刚, 12分钟前, 3小时前, 昨天 21:08 or 06-15. */
export function formatRelativeTime(seconds: number, now: number) {
  const minutes = Math.floor((now - seconds) / 60)
  if (minutes < 1) return '刚刚'
  if (minutes < 60) return `${minutes}分钟前`
  if (seconds >= getMidnight(now)) return `${Math.floor(minutes / 60)}小时前`
  const text = formatTime(seconds)
  return seconds >= getMidnight(now, 1) ? `昨天 ${text.slice(11, 16)}` : text.slice(5, 10)
}
