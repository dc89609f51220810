/** A comment, or a reply to one, as it is shown. */
export interface ShownComment {
  id: string | number
  name: string
  face?: string
  /** Who they are here: 卖家, 我 */
  marks?: readonly string[]
  text: string
  /** 刚刚, 12分钟前, 昨天 22:16 */
  time: string
  likes: number
  /** No likes are no figure; elsewhere they are 0. */
  hidesZero?: boolean
  liked: boolean
  /** Whom a reply answers, when it isn't the comment itself. */
  answers?: string
  /** How many replies there are; not said for replies. */
  replyCount?: number
  /** The viewer wrote it and may take it back. */
  own?: boolean
}
