import type { World } from '.'
import { seedComments, seedPosts, seedTopics } from './seed/community'
import { state } from './state'
import { onDay, timeText } from './time'

/** Who likes it: people by name, and others of whom only the number is known. */
export interface Liked {
  others: number
  likedBy: Set<number>
}

export interface Post extends Liked {
  community_id: number
  uid: number
  is_type: 1 | 2
  title: string
  content: string
  image: string[]
  video_link: string
  topic_ids: number[]
  spu_ids: number[]
  group_id: number
  /** 1: everybody sees it, 0: under review, -1: refused, -2: taken down. */
  status: 1 | 0 | -1 | -2
  refusal: string
  created_at: number
  /** Since when it waits for somebody to look at it. */
  waits_since?: number
}

export interface PostComment extends Liked {
  reply_id: number
  community_id: number
  uid: number
  /** The comment that a reply stands below; 0 for a comment. */
  parent: number
  /** Whom a reply answers, when that isn't the comment's author. */
  to: number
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
export const topicOf = (id: number) => topics.get(id)

const posts = state('posts', seedPosts)
const comments = state('post comments', world => seedComments(world, posts.of(world)))

/** The newest first. */
export const postsOf = (world: World) => posts.of(world)
export const commentsOf = (world: World) => comments.of(world)

/** What everybody sees of somebody. */
export const worksOf = (world: World, uid: number) => postsOf(world).filter(post => post.uid === uid && post.status === 1)

/** 刚刚, 12分钟前, 3小时前, 昨天 21:08, 06-15 */
export function wordsFor(seconds: number, now: number) {
  const minutes = Math.floor((now - seconds) / 60)
  if (minutes < 1) return '刚刚'
  if (minutes < 60) return `${minutes}分钟前`
  if (seconds >= onDay(now, 0, 0, 0)) return `${Math.floor(minutes / 60)}小时前`
  const text = timeText(seconds)
  return seconds >= onDay(now, 1, 0, 0) ? `昨天 ${text.slice(11, 16)}` : text.slice(5, 10)
}
