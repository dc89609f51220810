import type { CommunityPost, MentionedGoods } from '@/api/community'
import type { MixedFeedItem } from '@/api/feed'
import { applyUserChange } from '@/domain/people/follow'
import { changeById } from '@/screen/changes'
import type { Sync } from '@/screen/changes'

declare module '@/screen/changes' {
  interface ChangingRecords {
    post: Post
  }
}

export interface PostTopic {
  id: string
  name: string
}

/** Content of a card in a feed. */
export interface CardPost {
  id: string
  /** Id, name and avatar of the author. */
  uid: string
  name: string
  avatar: string
  caption: string
  cover: string
  isVideo: boolean
  topic?: PostTopic
  liked: boolean
  likes: number
}

export interface Post extends CardPost {
  title: string
  text: string
  pictures: readonly string[]
  videoUrl: string
  topics: readonly PostTopic[]
  goods: readonly MentionedGoods[]
  group?: { id: number; name: string; memberCount?: number }
  /** 1: everybody sees it, 0: under review, -1: refused, -2: taken down. */
  status: number
  refusalReason: string
  commentCount: number
  /** The viewer follows the author. */
  followed: boolean
  isOwn: boolean
  /** Icon of the author's level. */
  levelIcon: string
  /** Publication time, as the server words it; `date` is the day. */
  time: string
  date: string
}

/**
 * Marks pictures that the app has drawn from a post's text. They are shown whole, without an overlay, and drawn again
 * when the text changes.
 */
const TEXT_PICTURE = '#text'
export const markTextPicture = (url: string) => url + TEXT_PICTURE
export const isTextPicture = (url = '') => url.endsWith(TEXT_PICTURE)

/** The first picture. For a video without one, the storage service returns the frame at one second. */
const getCover = ([picture]: readonly string[], videoUrl: string) =>
  picture ?? (videoUrl && `${videoUrl}?vframe/jpg/offset/1`)

/** The first sentence, cut to about two lines. */
const getFirstSentence = (text: string) =>
  text
    .trim()
    .split(/[。\n]/, 1)[0]!
    .slice(0, 60)

export function readPost(record: CommunityPost): Post {
  const { author, group, group_id, title, content: text, video_link } = record
  const pictures = record.image.filter(Boolean)
  const topics = record.topic.map(({ topic_id, topic_name }) => ({ id: String(topic_id), name: topic_name }))
  return {
    id: String(record.community_id),
    uid: String(record.uid),
    name: author?.nickname ?? '',
    avatar: author?.avatar ?? '',
    levelIcon: author?.member?.brokerage_icon ?? '',
    title,
    text,
    caption: title || getFirstSentence(text),
    pictures,
    videoUrl: video_link,
    cover: getCover(pictures, video_link),
    isVideo: record.is_type !== 1, // 1: pictures, 2: video
    topic: topics[0],
    topics,
    goods: record.relevance,
    group: group_id && group ? { id: group_id, name: group.group_name, memberCount: group.member_count } : undefined,
    status: record.status ?? 1,
    refusalReason: record.refusal,
    liked: Boolean(record.relevance_id), // the id of the viewer's like
    likes: record.count_start, // the server's word for likes is "start"
    commentCount: record.count_reply,
    followed: Boolean(record.is_fans),
    isOwn: Boolean(record.is_author),
    time: record.time,
    date: record.create_time,
  }
}

/** Reads a post from a feed that also has goods and listings. */
export function readFeedPost(item: MixedFeedItem): CardPost {
  const pictures = item.image?.split(',').filter(Boolean) ?? []
  return {
    id: String(item.community_id),
    uid: String(item.uid ?? ''),
    name: item.publisher_nickname ?? '',
    avatar: item.publisher_avatar ?? '',
    caption: getFirstSentence(item.title ?? ''),
    cover: getCover(pictures, item.video_link ?? ''),
    isVideo: item.is_type === 2,
    liked: Boolean(item.is_liked),
    likes: item.likes ?? 0,
  }
}

/** Updates lists and pages when a post is liked or commented, or its author followed, elsewhere. */
export const postSync: Sync<Post> = { post: changeById('id'), person: applyUserChange }

/** Estimated card height for `TwoColumns`. Only the ratio counts. */
export const getCardHeight = ({ isVideo }: Pick<CardPost, 'isVideo'>) => (isVideo ? 720 : 551)
