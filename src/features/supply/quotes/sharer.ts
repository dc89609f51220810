type Query = Readonly<Partial<Record<'share_uuid' | 'share_uid' | 'uuid', string>>>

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
