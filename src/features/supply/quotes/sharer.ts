type Query = Readonly<Partial<Record<'share_uuid' | 'share_uid' | 'uuid', string>>>

const idOf = (...values: unknown[]) => Number.parseInt(String(values.find(Boolean) ?? '')) || 0

/** The user who shared the link. Older links contain only one of the ids. */
export const readSharer = ({ share_uuid, share_uid, uuid }: Query) => ({
  uuid: idOf(share_uuid, share_uid, uuid),
  uid: idOf(share_uid, share_uuid, uuid),
})

/** Compares all combinations, because the ids may be swapped. */
export function isSharedByMyself(sharer: { uuid: number, uid: number }, { uid, userInfo }: { uid: unknown, userInfo?: { uid?: unknown, uuid?: unknown } | null }) {
  const mine = [idOf(uid, userInfo?.uid), idOf(userInfo?.uuid)].filter(id => id > 0)
  return mine.some(id => id === sharer.uuid || id === sharer.uid)
}
