import type { AuthorCounts, Follower, FollowedAuthor, FoundAuthor } from '@/api/community'

export interface Author {
  uid: string
  name: string
  avatar: string
  postCount: number
  followerCount: number
  followed: boolean
}

type Row = FoundAuthor | FollowedAuthor | Follower

/**
 * Returns the author of a row, and whether the viewer follows them. Search results (`author`), followers (`fans`) and
 * followed authors (`focus`) have other fields for this. In the list of followed authors, `is_fans` means that the
 * viewer has unfollowed the author.
 */
function readRow(row: Row): [user: AuthorCounts | undefined, followed: boolean] {
  if ('author' in row) return [row.author, row.is_fans]
  if ('is_start' in row) return [row.fans, row.is_start]
  return [row.focus, !row.is_fans]
}

export function readAuthor(row: Row): Author {
  const [user, followed] = readRow(row)
  return {
    uid: String(user?.uid ?? ''),
    name: user?.nickname || '用户已注销',
    avatar: user?.avatar ?? '',
    postCount: user?.count_content ?? 0,
    followerCount: user?.count_fans ?? 0,
    followed,
  }
}

/** 9999, 1.00万, 1.23万. 0 if unknown. */
export function formatPreciseCount(count: number) {
  if (!(count > 0)) return '0'
  return count < 10_000 ? String(count) : `${(count / 10_000).toFixed(2)}万`
}
