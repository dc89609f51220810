import { emitAppEvent, useAppEvent } from '@/platform/events'

/**
 * A like, a follow, a new name or a closed listing shows on every page that holds the record, the covered ones too.
 * Whoever changes a record announces it; what `useLoad` and `usePagedList` hold follows. A kind is named where its
 * record is read:
 *
 *   declare module '@/screen/changes' { interface ChangingRecords { post: PostRecord } }
 *   announceChange('post', post.community_id, { is_liked: true })
 *   usePagedList(fetchPage, { key, follows: { post: changeById('community_id') } })
 */
// eslint-disable-next-line @typescript-eslint/no-empty-object-type
export interface ChangingRecords {}

export type RecordKind = keyof ChangingRecords

type Id = string | number

export interface RecordChange<Kind extends RecordKind = RecordKind> {
  id: string
  /** What is new; nothing when the record is gone. */
  change: Partial<ChangingRecords[Kind]> | undefined
}

declare module '@/platform/events' {
  interface AppEvents {
    record_changed: RecordChange & { kind: RecordKind }
  }
}

export const announceChange = <Kind extends RecordKind>(kind: Kind, id: Id, change: Partial<ChangingRecords[Kind]>) =>
  emitAppEvent('record_changed', { kind, id: String(id), change })

export const announceRemoval = (kind: RecordKind, id: Id) => emitAppEvent('record_changed', { kind, id: String(id), change: undefined })

/** Answers the item as it is now: the same when it isn't concerned, nothing when it is gone. */
type Follow<Item, Kind extends RecordKind> = (item: Item, change: RecordChange<Kind>) => Item | undefined

export type Follows<Item> = { [Kind in RecordKind]?: Follow<Item, Kind> }

/** For an item that is the changing record itself, known by this field. */
export const changeById = <Field extends string>(field: Field) =>
  <Item extends { [Name in Field]?: unknown }>(item: Item, { id, change }: { id: string, change: object | undefined }): Item | undefined =>
    String(item[field]) === id ? change && { ...item, ...change } : item

/** The same for a list of them. */
export function changeEachById<Field extends string>(field: Field) {
  const follow = changeById(field)
  return <Item extends { [Name in Field]?: unknown }>(items: Item[], change: { id: string, change: object | undefined }) => items.flatMap(item => follow(item, change) ?? [])
}

/** Applies changes to what a screen holds. An answer that was asked for before a change doesn't take it back. */
export function useChanges<Item>(follows: Follows<Item> | undefined, update: (change: (items: readonly Item[]) => readonly Item[]) => void) {
  type Apply = (items: readonly Item[]) => readonly Item[]
  const loads = new Set<Apply[]>()

  if (follows) {
    useAppEvent('record_changed', ({ kind, ...change }) => {
      const follow = (follows as Record<string, Follow<Item, never> | undefined>)[kind]
      if (!follow) return
      const apply: Apply = (items) => {
        const changed = items.map(item => follow(item, change as never))
        return changed.every((item, place) => item === items[place]) ? items : changed.filter(item => item !== undefined)
      }
      for (const missed of loads) missed.push(apply)
      update(apply)
    })
  }

  return {
    /** Call it when a load begins; the function that it answers brings the load's answer up to date. */
    begin() {
      const missed: Apply[] = []
      loads.add(missed)
      return (items: readonly Item[]) => {
        loads.delete(missed)
        return missed.reduce((current, apply) => apply(current), items)
      }
    },
  }
}
