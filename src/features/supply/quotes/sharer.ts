type Query = Readonly<Partial<Record<'share_uuid' | 'share_uid' | 'uuid', string>>>

const idOf = (...values: unknown[]) => Number.parseInt(String(values.find(Boolean) ?? '')) || 0

/** Who has shared the link. Older links name only one of the ids. */
export const readSharer = ({ share_uuid, share_uid, uuid }: Query) => ({
  uuid: idOf(share_uuid, share_uid, uuid),
  uid: idOf(share_uid, share_uuid, uuid),
})

/** Each of a person's ids may stand for the other. */
export function isSharedByMyself(sharer: { uuid: number, uid: number }, { uid, userInfo }: { uid: unknown, userInfo?: { uid?: unknown, uuid?: unknown } | null }) {
  const mine = [idOf(uid, userInfo?.uid), idOf(userInfo?.uuid)].filter(id => id > 0)
  return mine.some(id => id === sharer.uuid || id === sharer.uid)
}
