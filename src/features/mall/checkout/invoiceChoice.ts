import type { Invoice } from '@/api/invoices'
import { personal } from '@/session/personalStore'

const kept = personal('invoice_Data')

type Choice = Record<string, Invoice>

/** The invoices that were chosen for the order in hand, by shop. They go with the order, and with whoever is signed in. */
export const invoiceChoice = {
  read: (): Choice => kept.getRecord<Choice>() ?? {},
  /** Without an invoice the shop writes none. */
  choose(merId: number | string, invoice?: Invoice) {
    const { [merId]: _, ...others } = invoiceChoice.read()
    kept.set(invoice ? { ...others, [merId]: invoice } : others)
  },
  /** After one was corrected or deleted, the order in hand goes with what there is now. */
  renew(invoices: readonly Invoice[]) {
    for (const [merId, { user_receipt_id }] of Object.entries(invoiceChoice.read())) {
      invoiceChoice.choose(merId, invoices.find(invoice => invoice.user_receipt_id === user_receipt_id))
    }
  },
  forget: () => kept.remove(),
}
