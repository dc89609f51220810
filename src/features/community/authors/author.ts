import type { FanRow, FollowedAuthor, FoundAuthor } from '@/api/community'
import type { Follows } from '@/screen/changes'

export interface Author {
  uid: string
  name: string
  face: string
  posts: number
  fans: number
  followed: boolean
}

/** Each list tells in its own way who somebody is and whether the viewer follows them. */
export function readAuthor(row: FoundAuthor | FollowedAuthor | FanRow): Author {
  const [person, followed] = 'author' in row ? [row.author, row.is_fans] : 'is_start' in row ? [row.fans, row.is_start] : [row.focus, !row.is_fans]
  return {
    uid: String(person?.uid ?? ''),
    name: person?.nickname || '用户已注销',
    face: person?.avatar ?? '',
    posts: person?.count_content ?? 0,
    fans: person?.count_fans ?? 0,
    followed,
  }
}

export const followAuthors: Follows<Author> = {
  person: (author, { id, change }) => author.uid === id && change
    ? { ...author, followed: change.followed ?? author.followed, name: change.display_name || author.name }
    : author,
}

/** 9999, 1.00万, 1.23万; nothing else is told than 0. */
export function preciseCount(count: number) {
  if (!(count > 0)) return '0'
  return count < 10_000 ? String(count) : `${(count / 10_000).toFixed(2)}万`
}
