import type { Id } from '@/api/parameters'
import { createIdempotentCall } from '@/session/createIdempotentCall'

interface ShopRecordOptions<Row, NameField extends keyof Row, IdField extends string> {
  /** The field with the record's name, which identifies it after a lost reply. */
  nameField: NameField
  idField: IdField
  /** Name of the page that lists the records. */
  resultPage: string
  create: (merId: Id, row: Row) => Promise<unknown>
  /** The merchant's records, filtered by this name if the server supports that. */
  fetchRecords: (
    merId: Id,
    name?: Row[NameField],
  ) => Promise<{ data: readonly ({ [Field in NameField]: unknown } & { [Field in IdField]: Id })[] }>
}

/**
 * Creates a merchant's record, such as a product or a template, exactly once. Changes don't need this, because
 * repeating them does no harm.
 */
export const createShopRecordCall = <Row, NameField extends keyof Row, IdField extends string>(
  storageKey: string,
  { nameField, idField, resultPage, create, fetchRecords }: ShopRecordOptions<Row, NameField, IdField>,
) =>
  createIdempotentCall(storageKey, {
    async send({ merId, row }: { merId: Id; row: Row }) {
      await create(merId, row)
      return true // like `find`
    },
    // Also runs when the form opens, before it is complete: `row` may be missing then.
    existingIds: async ({ merId, row }) =>
      (await fetchRecords(merId, row?.[nameField])).data.map(record => record[idField]),
    async find({ merId, row }, isNew) {
      const { data } = await fetchRecords(merId, row[nameField])
      return data.some(record => isNew(record[idField]) && record[nameField] === row[nameField]) || undefined
    },
    scope: ({ merId }) => merId,
    resultPage,
    askBeforeRepeating: ({ row }) => `添加“${String(row[nameField])}”`,
  })
