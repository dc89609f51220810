/*
 * Writes addresses and invoices so that repeating a form after a lost response doesn't duplicate
 * the record. A writer is made in two steps: the outer call prepares the idempotent call, and the
 * returned function submits the content with its draft. It continues a stored or earlier record of
 * the same draft if there is one, and then brings that record up to date with the form.
 */
import { editAddress, getAddressList } from '@/api/addresses'
import type { UserAddress } from '@/api/addresses'
import { findInvoice, getInvoices, saveInvoice } from '@/api/invoices'
import type { Invoice } from '@/api/invoices'
import { RETRY_WINDOW } from '@/session/createAttemptLog'
import { createIdempotentCall } from '@/session/createIdempotentCall'
import type { IsNew } from '@/session/createIdempotentCall'
import { userStorage } from '@/session/userStorage'
import { ifMatches } from '@/session/withReadBack'

/**
 * The calls that differ between kinds of records. `find` looks for a record whose creation wasn't
 * confirmed.
 */
interface Plan<What, Row> {
  add: (what: What) => Promise<Row>
  existingIds: () => Promise<number[]>
  find: (what: What, isNew: IsNew) => Promise<Row | undefined>
  correct: (row: Row, what: What) => Promise<unknown>
  resultPage: string
}

/**
 * One attempt. `at` is its time in milliseconds, compared with `RETRY_WINDOW`.
 */
interface Sent<What> {
  draft: string
  what: What
  at: number
}

/**
 * Creates a record from a form. `draft` identifies the form's draft. If the response gets lost and the user sends the
 * form again, the record that was created is changed instead of creating a second one.
 */
function createRecordWriter<What extends object, Row>(key: string, { add, existingIds, find, correct, resultPage }: Plan<What, Row>) {
  const recordCall = createIdempotentCall(key, {
    // The content travels with the row, so that it can later be compared with what the form
    // contains now.
    send: async (sent: Sent<What>) => ({ ...sent, row: await add(sent.what) }),
    existingIds,
    async find(sent, isNew) {
      const row = await find(sent.what, isNew)
      return row && { ...sent, row }
    },
    // The content is left out, so an edited form keeps the fingerprint of its first attempt.
    fingerprint: ({ draft }) => draft,
    resultPage,
  })
  /** The created record, until its change has succeeded. */
  const unsavedRecord = userStorage(`arrived_${key}`)

  return () => {
    recordCall.prepare({ what: {} })
    return async (what: What, draft: string) => {
      // After a longer time, different content means a new record.
      const isSameDraft = (previous: Sent<What>) => previous.draft === draft && (Date.now() - previous.at < RETRY_WINDOW || JSON.stringify(previous.what) === JSON.stringify(what))
      // Matches attempts that this form doesn't continue: those of another draft, or old ones with
      // different content.
      recordCall.markDone(previous => !isSameDraft(previous))
      const previous = unsavedRecord.getRecord<Sent<What> & { row: Row }>()
      const created = previous && isSameDraft(previous) ? previous : await recordCall.run({ draft, what, at: Date.now() })
      // Compares objects, not their content. A record that was just sent holds this very object
      // and needs no change.
      if (created.what !== what) {
        // Stored before the change and removed after it succeeds. If the server refuses the
        // change, the next attempt finds the row here and corrects it without adding another.
        unsavedRecord.set(created)
        await correct(created.row, what)
        unsavedRecord.remove()
      }
      return created.row
    }
  }
}

/**
 * Reads one page of up to 100 addresses, for both the ids and the search.
 */
const fetchAddresses = async () => (await getAddressList({ page: 1, limit: 100 })).data.list

export const writeAddress = createRecordWriter('address', {
  add: async (address: Omit<UserAddress, 'address_id'>) => (await editAddress(address)).data,
  existingIds: async () => (await fetchAddresses()).map(({ address_id }) => address_id),
  // The server may make the first address the default one.
  find: async (address, isNew) => (await fetchAddresses())
    .find(known => isNew(known.address_id) && ifMatches(known, { ...address, is_default: address.is_default || undefined })),
  // The id comes after the spread, so it replaces any id in the address.
  correct: ({ address_id }, address) => editAddress({ ...address, address_id }),
  resultPage: '地址管理',
})

export const writeInvoice = createRecordWriter('invoice', {
  add: async (invoice: Omit<Invoice, 'user_receipt_id'>): Promise<Partial<Invoice>> => {
    // The reply isn't read, so the returned row is the invoice as sent, without a
    // `user_receipt_id`.
    await saveInvoice(invoice)
    return invoice
  },
  existingIds: async () => (await getInvoices()).data.list.map(({ user_receipt_id }) => user_receipt_id),
  find: findInvoice,
  correct: ({ user_receipt_id }, invoice) => saveInvoice({ ...invoice, user_receipt_id }),
  resultPage: '发票管理',
})
