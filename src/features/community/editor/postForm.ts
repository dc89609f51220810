import type { CommunityPost, MentionedGoods } from '@/api/community'
import type { Id } from '@/api/parameters'
import { isTextPicture, readPost } from '@/domain/community/post'
import type { PostTopic } from '@/domain/community/post'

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
}

export const createEmptyForm = (): PostForm => ({ title: '', text: '', pictures: [], film: '', goods: [], topics: [] })

/** Without the product's price, which isn't part of a post. */
export const toLinkedGoods = ({ spu_id, image }: MentionedGoods): LinkedGoods => ({ spu_id, image })

/** Removes pictures that were drawn from the post's text. They are drawn again when the post is published. */
export const withoutTextPictures = (pictures: readonly string[]) => pictures.filter(picture => !isTextPicture(picture))

/**
 * The topics of a group's post, which the editor shows only in the text: deleting one there removes it. Topics that a saved post has
 * without naming them in its text stay.
 */
export const getGroupPostTopics = ({ text, topics }: Pick<PostForm, 'text' | 'topics'>, saved?: Pick<PostForm, 'text' | 'topics'>) =>
  topics.filter(({ id, name }) => text.includes(`#${name}`) || (saved?.topics.some(topic => topic.id === id) && !saved.text.includes(`#${name}`)))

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
