import type { StoredDraft } from '@/session/unsentInput'

const mapFields = <Fields extends object>(fields: Fields, change: (value: unknown) => unknown) =>
  Object.fromEntries(Object.entries(fields).map(([name, value]) => [name, change(value)])) as Fields

export const cloneFields = <Fields extends object>(fields: Fields) =>
  mapFields(fields, value => (value === undefined ? value : (JSON.parse(JSON.stringify(value)) as unknown)))

export const trimFields = <Fields extends object>(fields: Fields) =>
  mapFields(fields, value => (typeof value === 'string' ? value.trim() : value))

/** Missing fields are `undefined` in the result. */
export const pickFields = <Fields extends object>(fields: Fields, names: readonly PropertyKey[]) =>
  Object.fromEntries(names.map(name => [name, fields[name as keyof Fields]])) as Partial<Fields>

const isSameValue = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other)

/** The fields of `values` that have another value in `other`. */
export const getChangedFields = <Fields extends object>(values: Fields, other: object) =>
  Object.fromEntries(
    Object.entries(values).filter(([name, value]) => !isSameValue(value, other[name as never])),
  ) as Partial<Fields>

/** Unlike `typeof`, tells lists from records. */
const getTypeName = (value: unknown) => Object.prototype.toString.call(value)

/**
 * A draft can come from an earlier version of the form. Returns the names of those fields that `record` still has, with
 * the same type.
 */
export const getRestorableNames = <Fields extends object>(draft: StoredDraft<Fields>, record: Fields) =>
  Object.entries(draft.fields).flatMap(([name, value]) => {
    const wasRemoved = name in draft.originalFields && !(name in record)
    const recordValue = record[name as keyof Fields]
    const hasSameType = recordValue == null || getTypeName(value) === getTypeName(recordValue)
    return !wasRemoved && hasSameType ? name : []
  })

/**
 * Merges the user's `input` into the `newest` record. `originalFields` are the fields as they were before the input:
 * others may have changed the record since. `possiblySent` is input whose request got no reply. Where the record has
 * the same values now, the request has arrived, and nobody else has changed them.
 *
 * Returns the user's `changes`, and as `conflicts` the names of those fields that others have changed, too. The
 * returned `originalFields` are for the next merge. There, a field in conflict keeps its old value, and so stays in
 * conflict until the user decides.
 */
export function mergeDraft<Fields extends object>(
  newest: Fields,
  input: Partial<Fields>,
  originalFields: Partial<Fields>,
  possiblySent: Partial<Fields> = {},
) {
  const notArrived = getChangedFields(possiblySent, newest)
  const arrivedNames = Object.keys(possiblySent).filter(name => !(name in notArrived))
  const original = { ...originalFields, ...pickFields(newest, arrivedNames) }
  const typed = getChangedFields(input, original)
  const changes = getChangedFields(typed, newest)
  const originalOfChanges = pickFields(original, Object.keys(changes))
  const conflicts = Object.keys(getChangedFields(originalOfChanges, newest)) as (keyof Fields & string)[]
  return { changes, conflicts, originalFields: { ...newest, ...originalOfChanges } }
}
