/** A comment or a reply, ready to show. */
export interface ShownComment {
  id: string | number
  name: string
  avatar?: string
  /** The author's role here: 卖家, 我 */
  badges?: readonly string[]
  text: string
  /** 刚刚, 12分钟前, 昨天 22:16 */
  time: string
  likes: number
  /** Shows no figure for 0 likes. */
  hidesZeroLikes?: boolean
  liked: boolean
  /** Name of the user who is replied to. Missing or empty if the reply is to the comment itself. */
  replyToName?: string
  /** Missing for replies. */
  replyCount?: number
  /** The viewer wrote it and may delete it. */
  isOwn?: boolean
}
