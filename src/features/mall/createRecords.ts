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

/** Whether a form that was submitted before is submitted again, perhaps with corrections. */
function isSameRecord<Content>(previous: Submission<Content>, { draft, what, at }: Submission<Content>) {
  if (previous.draft !== draft) return false
  const isRecent = at - previous.at < RETRY_WINDOW
  return isRecent || JSON.stringify(previous.what) === JSON.stringify(what) // later, other content is a new record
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

  async function createOrUpdate(content: Content, draftId: string) {
    const submission = { draft: draftId, what: content, at: getServerTime() }
    // Forgets a lost request for another record. Otherwise `run` could return that record.
    recordCall.markDone(previous => !isSameRecord(previous, submission))

    const stored = recordToUpdate.getRecord<Submission<Content> & { row: Row }>()
    const created = stored && isSameRecord(stored, submission) ? stored : await recordCall.run(submission)
    // The result of an earlier request has the content that was sent then.
    const isUpToDate = created.what === content
    if (!isUpToDate) {
      recordToUpdate.set(created)
      await update(created.row, content)
      recordToUpdate.remove()
    }
    return created.row
  }

  return () => {
    recordCall.fetchExistingIds({ what: {} }) // the content doesn't matter for reading the existing ids
    return createOrUpdate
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
    return invoice // without an id, which only `update` needs: its rows come from `find`
  },
  existingIds: async () => (await getInvoiceDetailsList()).data.list.map(({ user_receipt_id }) => user_receipt_id),
  find: findInvoiceDetails,
  update: ({ user_receipt_id }, invoice) => saveInvoiceDetails({ ...invoice, user_receipt_id }),
  resultPage: '发票管理',
  action: '添加发票抬头',
})
