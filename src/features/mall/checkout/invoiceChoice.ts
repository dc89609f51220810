import type { Invoice } from '@/api/invoices'
import { userStorage } from '@/session/userStorage'

const stored = userStorage('invoice_Data')

/** By the shop's id. */
type Choice = Record<string, Invoice>

/** Invoice titles for the current order, by shop. Removed after the order and when another user signs in. */
export const invoiceChoice = {
  read: (): Choice => stored.getRecord<Choice>() ?? {},
  /** Without `invoice`, the user wants none from this shop. */
  choose(merId: number | string, invoice?: Invoice) {
    const { [merId]: _, ...others } = invoiceChoice.read()
    stored.set(invoice ? { ...others, [merId]: invoice } : others)
  },
  /** Updates the choice after invoice titles were changed or deleted. */
  refresh(invoices: readonly Invoice[]) {
    for (const [merId, { user_receipt_id }] of Object.entries(invoiceChoice.read())) {
      invoiceChoice.choose(merId, invoices.find(invoice => invoice.user_receipt_id === user_receipt_id))
    }
  },
  clear: () => stored.remove(),
}
