import type { InvoiceDetails } from '@/api/invoices'
import { userStorage } from '@/session/userStorage'

const storedChoice = userStorage('invoice_Data')

type InvoicesByShopId = Record<string, InvoiceDetails>

/**
 * The details (发票抬头) that the user has chosen for the invoices of the current order, by shop. Removed after the
 * order and when another user signs in.
 */
export const invoiceChoice = {
  getStored: (): InvoicesByShopId => storedChoice.getRecord<InvoicesByShopId>() ?? {},
  /** Without `invoice`, the user wants no invoice from this shop. */
  choose(merId: number | string, invoice?: InvoiceDetails) {
    const { [merId]: _previous, ...others } = invoiceChoice.getStored()
    storedChoice.set(invoice ? { ...others, [merId]: invoice } : others)
  },
  /** Updates the choice after saved invoice details were changed or deleted. */
  refresh(invoices: readonly InvoiceDetails[]) {
    for (const [merId, { user_receipt_id }] of Object.entries(invoiceChoice.getStored())) {
      invoiceChoice.choose(
        merId,
        invoices.find(invoice => invoice.user_receipt_id === user_receipt_id),
      )
    }
  },
  clear: () => storedChoice.remove(),
}
