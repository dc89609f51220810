import type { UserInfo } from '@/session/store'

type Query = Readonly<Partial<Record<'share_uuid' | 'share_uid' | 'uuid', string>>>

/** The user who shares a quote, as its link names them. */
export interface Sharer {
  /** The user's id in private chats. 0 if unknown. */
  uuid: number
  uid: string | number
  name: string
}

/** The signed-in user. The user's record can have its ids and names in several fields. */
export function getOwnSharer({ uid, userInfo }: { uid: Sharer['uid'] | null; userInfo: UserInfo | null }): Sharer {
  const user = userInfo ?? {}
  const ids = [user.uuid, user.uid, uid].map(value => Number.parseInt(String(value ?? '')))
  const uuid = ids.find(id => id > 0) ?? 0
  return { uuid, uid: user.uid ?? uid ?? uuid, name: String(user.nickname || user.real_name || user.name || '') }
}

/** The first value as an id; 0 without one. */
const readFirstId = (...values: unknown[]) => Number.parseInt(String(values.find(Boolean) ?? '')) || 0

/**
 * The user who shared the link. Users have two numeric ids, `uid` and `uuid`. Links of earlier app versions contain
 * only one of them.
 */
export const readSharer = ({ share_uuid, share_uid, uuid }: Query) => ({
  uuid: readFirstId(share_uuid, share_uid, uuid),
  uid: readFirstId(share_uid, share_uuid, uuid),
})

/** Whether the signed-in user has shared the link. Compares all combinations, because the ids may be swapped. */
export function isSharedByUser(
  sharer: { uuid: number; uid: number },
  { uid, userInfo }: { uid: unknown; userInfo?: { uid?: unknown; uuid?: unknown } | null },
) {
  const ownIds = [readFirstId(uid, userInfo?.uid), readFirstId(userInfo?.uuid)].filter(id => id > 0)
  return ownIds.some(id => id === sharer.uuid || id === sharer.uid)
}
