import { editAddress, getAddressList } from '@/api/addresses'
import type { UserAddress } from '@/api/addresses'
import { findInvoiceDetails, getInvoiceDetailsList, saveInvoiceDetails } from '@/api/invoices'
import type { InvoiceDetails } from '@/api/invoices'
import { getServerTime } from '@/platform/serverTime'
import { RETRY_WINDOW } from '@/session/createAttemptLog'
import { createIdempotentCall } from '@/session/createIdempotentCall'
import type { IsNew } from '@/session/createIdempotentCall'
import { ifMatches } from '@/session/lostReply'
import { userStorage } from '@/session/userStorage'

interface CreateRecordOptions<Content, Row> {
  create: (content: Content) => Promise<Row>
  existingIds: () => Promise<number[]>
  find: (content: Content, isNew: IsNew) => Promise<Row | undefined>
  update: (row: Row, content: Content) => Promise<unknown>
  /** Name of the page that lists the records. */
  resultPage: string
  /** Completes the question whether to create one more. */
  action: string
}

/** Stored on the phone, so fields can't be renamed. */
interface Submission<Content> {
  /** Id of the form's draft. */
  draft: string
  /** The content of the form. */
  what: Content
  /** Time in milliseconds. */
  at: number
}

/**
 * Returns a composable for a form that creates records: `const createAddress = useCreateAddress()`, and then
 * `createAddress(content, draftId)`. `draftId` identifies the form's draft. If the reply gets lost and the user sends
 * the form again, the record that was created is changed instead of creating a second one.
 */
function defineCreateRecord<Content extends object, Row>(
  key: string,
  { create, existingIds, find, update, resultPage, action }: CreateRecordOptions<Content, Row>,
) {
  const recordCall = createIdempotentCall(key, {
    send: async (submission: Submission<Content>) => ({ ...submission, row: await create(submission.what) }),
    existingIds,
    async find(submission, isNew) {
      const row = await find(submission.what, isNew)
      return row && { ...submission, row }
    },
    fingerprint: ({ draft }) => draft,
    resultPage,
    action: () => action,
  })
  /** A record that was created with older content, until its change has succeeded. */
  const recordToUpdate = userStorage(`arrived_${key}`)

  return () => {
    recordCall.fetchExistingIds({ what: {} }) // the content doesn't matter for reading the existing ids
    return async (content: Content, draftId: string) => {
      function isSameRecord(previous: Submission<Content>) {
        if (previous.draft !== draftId) return false
        // After a longer time, different content means a new record.
        return getServerTime() - previous.at < RETRY_WINDOW || JSON.stringify(previous.what) === JSON.stringify(content)
      }
      // Forgets a lost request for another record. Otherwise `run` would look up its outcome first, and could return
      // that record.
      recordCall.markDone(previous => !isSameRecord(previous))
      const previous = recordToUpdate.getRecord<Submission<Content> & { row: Row }>()
      const created =
        previous && isSameRecord(previous)
          ? previous
          : await recordCall.run({ draft: draftId, what: content, at: getServerTime() })
      // If `run` has just sent `content`, it returns this very object. A row from an earlier request always comes from
      // `find`.
      const isFromEarlierRequest = created.what !== content
      if (isFromEarlierRequest) {
        recordToUpdate.set(created)
        await update(created.row, content)
        recordToUpdate.remove()
      }
      return created.row
    }
  }
}

const fetchAddresses = async () => (await getAddressList({ page: 1, limit: 100 })).data.list

export const useCreateAddress = defineCreateRecord('address', {
  create: async (address: Omit<UserAddress, 'address_id'>) => (await editAddress(address)).data,
  existingIds: async () => (await fetchAddresses()).map(({ address_id }) => address_id),
  // The server may make the first address the default one, so only a default that the user has chosen is compared.
  find: async (address, isNew) =>
    (await fetchAddresses()).find(
      saved => isNew(saved.address_id) && ifMatches(saved, { ...address, is_default: address.is_default || undefined }),
    ),
  update: ({ address_id }, address) => editAddress({ ...address, address_id }),
  resultPage: '地址管理',
  action: '添加地址',
})

export const useCreateInvoice = defineCreateRecord('invoice', {
  create: async (invoice: Omit<InvoiceDetails, 'user_receipt_id'>): Promise<Partial<InvoiceDetails>> => {
    await saveInvoiceDetails(invoice)
    return invoice // the server sends no id, and none is needed: `update` only gets rows from `find`
  },
  existingIds: async () => (await getInvoiceDetailsList()).data.list.map(({ user_receipt_id }) => user_receipt_id),
  find: findInvoiceDetails,
  update: ({ user_receipt_id }, invoice) => saveInvoiceDetails({ ...invoice, user_receipt_id }),
  resultPage: '发票管理',
  action: '添加发票抬头',
})
