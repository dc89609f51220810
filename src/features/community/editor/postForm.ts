import type { CommunityPost, MentionedGoods } from '@/api/community'
import type { Id } from '@/api/parameters'
import { isTextPicture, readPost } from '@/domain/community/post'
import type { PostTopic } from '@/domain/community/post'

export interface PostForm {
  title: string
  text: string
  pictures: string[]
  film: string
  goods: LinkedGoods[]
  topics: PostTopic[]
}

export interface LinkedGoods {
  spu_id: Id
  image?: string
}

export const emptyForm = (): PostForm => ({ title: '', text: '', pictures: [], film: '', goods: [], topics: [] })

/** Without the product's price, which isn't part of a post. */
export const toLinkedGoods = ({ spu_id, image }: MentionedGoods): LinkedGoods => ({ spu_id, image })

/** Skips pictures drawn from the post's text: they are drawn again when it is published. */
export const withoutTextPictures = (pictures: readonly string[]) => pictures.filter(picture => !isTextPicture(picture))

export function readForm(record: CommunityPost): PostForm {
  const { title, text, film, pictures, goods, topics } = readPost(record)
  return { title, text, film, pictures: withoutTextPictures(pictures), goods: goods.map(toLinkedGoods), topics: [...topics] }
}
