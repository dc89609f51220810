import { emitAppEvent, onAppEvent, useAppEvent } from '@/platform/events'
import { applyPendingToggles } from './optimisticToggle'

/**
 * Keeps a record up to date on all pages that show it, covered ones included, after a like, a follow, a new name or a
 * closed listing. Code that changes a record announces it; `useLoad` and `usePagedList` apply the change to their data.
 * Declare a kind where its record is read:
 *
 *   declare module '@/screen/changes' { interface ChangingRecords { post: PostRecord } }
 *   announceChange('post', post.community_id, { is_liked: true })
 *   usePagedList(fetchPage, { key, sync: { post: changeById('community_id') } })
 */
// eslint-disable-next-line @typescript-eslint/no-empty-object-type
export interface ChangingRecords {}

export type RecordKind = keyof ChangingRecords

type Id = string | number

export interface RecordChange<Kind extends RecordKind = RecordKind> {
  id: string
  /** The new values. Missing if the record was removed. */
  change: Partial<ChangingRecords[Kind]> | undefined
}

declare module '@/platform/events' {
  interface AppEvents {
    record_changed: RecordChange & { kind: RecordKind }
  }
}

export const announceChange = <Kind extends RecordKind>(kind: Kind, id: Id, change: Partial<ChangingRecords[Kind]>) =>
  emitAppEvent('record_changed', { kind, id: String(id), change })

export const announceRemoval = (kind: RecordKind, id: Id) =>
  emitAppEvent('record_changed', { kind, id: String(id), change: undefined })

/**
 * Loads a record and announces what `read` returns, because lists on covered pages may be older. What the user changes
 * meanwhile stays, such as a like that the reply doesn't have yet.
 */
export async function loadAndAnnounce<Kind extends RecordKind, Reply>(
  kind: Kind,
  id: Id,
  load: () => Promise<Reply>,
  read: (reply: Reply) => Partial<ChangingRecords[Kind]> | undefined,
) {
  const newerChanges = {}
  const stopListening = onAppEvent('record_changed', changed => {
    if (changed.kind === kind && changed.id === String(id)) Object.assign(newerChanges, changed.change)
  })
  try {
    const reply = await load()
    const record = read(reply)
    if (record) announceChange(kind, id, { ...record, ...newerChanges })
    applyPendingToggles() // such as a like that was tapped in the list
    return reply
  } finally {
    stopListening()
  }
}

/** Returns the updated item: the same one if the change is for another record, nothing if it was removed. */
type SyncItem<Item, Kind extends RecordKind> = (item: Item, change: RecordChange<Kind>) => Item | undefined

export type Sync<Item> = { [Kind in RecordKind]?: SyncItem<Item, Kind> }

/** For items that are the changed record itself. `field` holds its id. */
export const changeById =
  <Field extends string>(field: Field) =>
  <Item extends { [Name in Field]?: unknown }>(
    item: Item,
    { id, change }: { id: string; change: object | undefined },
  ): Item | undefined =>
    String(item[field]) === id ? change && { ...item, ...change } : item

/** For items that are lists of changed records. `field` holds the id of each record. */
export function changeEachById<Field extends string>(field: Field) {
  const syncItem = changeById(field)
  return <Item extends { [Name in Field]?: unknown }>(
    items: Item[],
    change: { id: string; change: object | undefined },
  ) => items.flatMap(item => syncItem(item, change) ?? [])
}

/** Applies announced changes to loaded items. A reply that was requested before a change doesn't undo it. */
export function useChanges<Item>(
  sync: Sync<Item> | undefined,
  update: (change: (items: readonly Item[]) => readonly Item[]) => void,
) {
  type Apply = (items: readonly Item[]) => readonly Item[]
  /** All announced changes. A reply may have been written before the last of them. */
  const changes: Apply[] = []

  if (sync) {
    useAppEvent('record_changed', ({ kind, ...change }) => {
      // TypeScript can't see that `kind` and `change` belong together, so both are cast.
      const syncItem = (sync as Record<string, SyncItem<Item, never> | undefined>)[kind]
      if (!syncItem) return
      const apply: Apply = items => {
        const changed = items.map(item => syncItem(item, change as never))
        return changed.every((item, index) => item === items[index])
          ? items
          : changed.filter(item => item !== undefined)
      }
      changes.push(apply)
      update(apply)
    })
  }

  return {
    /** Call it when a load begins. The returned function applies the changes announced since then to the reply. */
    trackLoad() {
      const firstMissed = changes.length
      return (items: readonly Item[]) => changes.slice(firstMissed).reduce((current, apply) => apply(current), items)
    },
  }
}
