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
export const toLinkedGoods = ({ spu_id, image, spu }: MentionedGoods): LinkedGoods => ({ spu_id, image, name: spu?.store_name })

/** Removes pictures that were drawn from the post's text. They are drawn again when the post is published. */
export const withoutTextPictures = (pictures: readonly string[]) => pictures.filter(picture => !isTextPicture(picture))

/** Returns the topics that the text names. In "#显卡维修", the topic 显卡 isn't named if 显卡维修 is a topic, too. */
export function getTopicsInText(text: string, topics: readonly PostTopic[]) {
  let rest = text
  const named = topics.toSorted((a, b) => b.name.length - a.name.length).filter(({ name }) => {
    const hasName = rest.includes(`#${name}`)
    rest = rest.replaceAll(`#${name}`, ' ')
    return hasName
  })
  return topics.filter(topic => named.includes(topic))
}

/**
 * The topics of a group's post, which the editor shows only in the text: deleting one there removes it. Topics that a saved post has without naming
 * them in its text stay.
 */
function getGroupPostTopics({ text, topics }: PostForm, saved?: Post) {
  const named = getTopicsInText(text, topics)
  const namedBefore = saved && getTopicsInText(saved.text, saved.topics)
  return topics.filter(topic => named.includes(topic) || saved?.topics.some(before => before.id === topic.id && !namedBefore!.includes(before)))
}

/**
 * What is published. The editor shows the same pictures and video, so that nobody publishes what they don't see. The form also keeps what doesn't fit
 * at the moment, such as the video while a group is linked. `type` is the one in the editor's address, `saved` the post that is being edited.
 */
export function getPostContent(form: PostForm, { type, group, saved }: { type?: string, group?: LinkedGroup, saved?: Post }) {
  const isOnlyText = type === 'text' && !group
  const video = group || isOnlyText ? '' : form.film
  const isVideoPost = !group && (type === 'video' || Boolean(video))
  const pictures = isOnlyText ? [] : form.pictures.slice(0, isVideoPost ? 1 /* the cover */ : MAX_PICTURES)
  const hadNoCover = saved?.isVideo && !saved.pictures.length
  const needsPicture = !pictures.length && !(isVideoPost && (type === 'video' || hadNoCover))
  const drawnText = group ? `欢迎加入群聊"${group.groupName}"` : form.text.trim() && form.text
  return {
    pictures,
    video,
    /** The text from which the post's only picture is drawn. Empty if there is another one, or none. */
    pictureText: needsPicture ? drawnText : '',
    /** The editor shows this picture, unless it only repeats the text of a new post. */
    showsTextPicture: Boolean(group || video || saved),
    topics: group ? getGroupPostTopics(form, saved) : form.topics,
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
