import type { CommunityPost, MentionedGoods } from '@/api/community'
import type { Id } from '@/api/parameters'
import { isTextPicture, readPost } from '@/domain/community/post'
import type { Post, PostTopic } from '@/domain/community/post'
import type { LinkedGroup } from './editorStorage'

export const MAX_PICTURES = 9
/** Of a post that only consists of a text on a card. */
export const MAX_CARD_TEXT_LENGTH = 100

export interface PostForm {
  title: string
  text: string
  pictures: string[]
  /** URL of the video. Stored drafts use this name. */
  film: string
  goods: LinkedGoods[]
  topics: PostTopic[]
}

export interface LinkedGoods {
  spu_id: Id
  image?: string
  /** Missing if the server only has the picture, and in older drafts. */
  name?: string
}

export const createEmptyForm = (): PostForm => ({ title: '', text: '', pictures: [], film: '', goods: [], topics: [] })

/** Without the product's price, which isn't part of a post. */
export const toLinkedGoods = ({ spu_id, image, spu }: MentionedGoods): LinkedGoods => ({
  spu_id,
  image,
  name: spu?.store_name,
})

/** Removes pictures that were drawn from the post's text. They are drawn again when the post is published. */
export const withoutTextPictures = (pictures: readonly string[]) => pictures.filter(picture => !isTextPicture(picture))

/** Returns the topics that the text names. In "#显卡维修", the topic 显卡 isn't named if 显卡维修 is a topic, too. */
export function getTopicsInText(text: string, topics: readonly PostTopic[]) {
  let rest = text
  const named = topics
    .toSorted((a, b) => b.name.length - a.name.length)
    .filter(({ name }) => {
      const hasName = rest.includes(`#${name}`)
      rest = rest.replaceAll(`#${name}`, ' ')
      return hasName
    })
  return topics.filter(topic => named.includes(topic))
}

/**
 * The topics of an invitation, which the editor shows only in the text: deleting one there removes it. Topics that a
 * saved post has without naming them in its text stay.
 */
function getInvitationTopics({ text, topics }: PostForm, saved?: Post) {
  const named = getTopicsInText(text, topics)
  const namedBefore = saved ? getTopicsInText(saved.text, saved.topics) : []
  const unnamedBefore = saved ? saved.topics.filter(topic => !namedBefore.includes(topic)) : []
  return topics.filter(topic => named.includes(topic) || unnamedBefore.some(({ id }) => id === topic.id))
}

/** `invitation`: a group is linked. `text`: the post consists of a card with its text. */
type PostKind = 'invitation' | 'text' | 'video' | 'pictures'

/** The picture of a video is its cover. */
const maxPictures: Record<PostKind, number> = { invitation: MAX_PICTURES, text: 0, video: 1, pictures: MAX_PICTURES }

interface PostOptions {
  /** From the editor's address. */
  type?: string
  group?: LinkedGroup
  /** The post that is being edited. */
  saved?: Post
}

function getPostKind({ film }: PostForm, { type, group }: PostOptions): PostKind {
  if (group) return 'invitation'
  if (type === 'text') return 'text'
  return type === 'video' || film ? 'video' : 'pictures'
}

/**
 * What is published. The editor shows the same pictures and video, so that nobody publishes what they don't see. The
 * form also keeps what doesn't fit at the moment, such as the video while a group is linked.
 */
export function getPostContent(form: PostForm, options: PostOptions) {
  const { type, group, saved } = options
  const kind = getPostKind(form, options)
  const pictures = form.pictures.slice(0, maxPictures[kind])
  const video = kind === 'video' ? form.film : ''
  const hadNoCover = saved?.isVideo && !saved.pictures.length
  const needsNoCover = kind === 'video' && (type === 'video' || hadNoCover)
  const drawnText = group ? `欢迎加入群聊"${group.groupName}"` : form.text.trim() && form.text
  return {
    pictures,
    video,
    /** The text from which the post's only picture is drawn. Empty if there is another one, or none. */
    pictureText: pictures.length || needsNoCover ? '' : drawnText,
    /** The editor shows this picture, unless it only repeats the text of a new post. */
    showsTextPicture: Boolean(group || video || saved),
    topics: group ? getInvitationTopics(form, saved) : form.topics,
  }
}

export type PostContent = ReturnType<typeof getPostContent>

export function readForm(record: CommunityPost): PostForm {
  const post = readPost(record)
  return {
    title: post.title,
    text: post.text,
    film: post.videoUrl,
    pictures: withoutTextPictures(post.pictures),
    goods: post.goods.map(toLinkedGoods),
    topics: [...post.topics],
  }
}
