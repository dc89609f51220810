/** The fields of `values` that have another value in `other`. */
export const getChangedFields = <Fields extends object>(values: Fields, other: object): Partial<Fields> =>
  Object.fromEntries(Object.entries(values).filter(([name, value]) => JSON.stringify(value) !== JSON.stringify(other[name as never]))) as Partial<Fields>

/**
 * Merges the user's input into a record that may have changed meanwhile. `before` has the fields as they were when the user began.
 * `sent` is the input of a request without a reply: where the record has these values now, the request has arrived, and nobody else
 * has changed them.
 * Returns the user's `changes`, the `conflicts`, which are the fields that others have changed, too, and `before` for the next
 * merge. There, a field in conflict keeps its original value, so the conflict stays until the user decides.
 */
export function mergeDraft<Fields extends object>(newest: Fields, typed: Partial<Fields>, before: Partial<Fields>, sent: Partial<Fields> = {}) {
  const fieldsNotArrived = getChangedFields(sent, newest)
  const fieldsArrived = Object.fromEntries(Object.entries(sent).filter(([name]) => !(name in fieldsNotArrived)))
  const original = { ...before, ...fieldsArrived }
  const changedByUser = getChangedFields(typed, original)
  const changes = getChangedFields(changedByUser, newest)
  const originalOfChanges = Object.fromEntries(Object.keys(changes).map(name => [name, original[name as keyof Fields]]))
  const conflicts = Object.keys(getChangedFields(originalOfChanges, newest)) as (keyof Fields & string)[]
  return { changes, conflicts, before: { ...newest, ...originalOfChanges } }
}
