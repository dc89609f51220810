import { editAddress, getAddressList } from '@/api/addresses'
import type { UserAddress } from '@/api/addresses'
import { findInvoice, saveInvoice } from '@/api/invoices'
import type { Invoice } from '@/api/invoices'
import { createUuid } from '@/platform/uuid'
import { asSent } from '@/session/change'
import { createOperation } from '@/session/operation'
import type { IsNew } from '@/session/operation'

interface Plan<What, Row> {
  add: (what: What) => Promise<Row>
  find: (what: What, isNew: IsNew) => Promise<Row | undefined>
  correct: (row: Row, what: What) => Promise<unknown>
  where: string
}

/**
 * Writes down something new, for each form that opens. Who corrects it there, not knowing whether it has arrived, corrects
 * the one that has, and doesn't get two.
 */
function createWriting<What extends object, Row>(key: string, { add, find, correct, where }: Plan<What, Row>) {
  const adding = createOperation(key, {
    send: async ({ what }: { form: string, what: What }) => ({ what, row: await add(what) }),
    async find({ what }, isNew) {
      const row = await find(what, isNew)
      return row && { what, row }
    },
    means: ({ form }) => form,
    where,
  })

  return () => {
    const form = createUuid()
    adding.prepare({ what: {} })
    return async (what: What) => {
      const written = await adding.run({ form, what })
      if (written.what !== what) await correct(written.row, what)
      return written.row
    }
  }
}

export const writeAddress = createWriting('address', {
  add: async (address: Omit<UserAddress, 'address_id'>) => (await editAddress(address)).data,
  // The first one may become the usual one by itself.
  find: async (address, isNew) => (await getAddressList({ page: 1, limit: 100 })).data.list
    .find(known => isNew(known.address_id) && asSent(known, { ...address, is_default: address.is_default || undefined })),
  correct: ({ address_id }, address) => editAddress({ ...address, address_id }),
  where: '地址管理',
})

export const writeInvoice = createWriting('invoice', {
  add: async (invoice: Omit<Invoice, 'user_receipt_id'>): Promise<Partial<Invoice>> => {
    await saveInvoice(invoice)
    return invoice
  },
  find: findInvoice,
  correct: ({ user_receipt_id }, invoice) => saveInvoice({ ...invoice, user_receipt_id }),
  where: '发票管理',
})
