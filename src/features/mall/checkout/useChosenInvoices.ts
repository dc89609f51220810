import { onScopeDispose, ref } from 'vue'
import { getInvoiceDetailsList } from '@/api/invoices'
import { topPage } from '@/platform/pages'
import type { Page } from '@/platform/pages'
import { invoiceChoice } from './invoiceChoice'

const toText = (invoices: ReturnType<typeof invoiceChoice.getStored>) =>
  JSON.stringify(invoices, (name, value) => (name === 'is_default' ? undefined : value))

/** The invoice details that the user has chosen for the order, by shop. They choose them on another page. */
export function useChosenInvoices(page: Page) {
  const invoices = ref(invoiceChoice.getStored())
  function update() {
    invoices.value = invoiceChoice.getStored()
  }

  /**
   * Reads the chosen details again: they may have been corrected or deleted on another device. Returns whether they
   * were.
   */
  async function haveChanged() {
    const chosenInvoices = invoices.value
    if (!Object.keys(chosenInvoices).length) return false
    const reply = await getInvoiceDetailsList().catch(() => undefined)
    // Closing the page clears the stored choice, but the order is still sent.
    if (!reply || topPage() !== page) return false
    invoiceChoice.refresh(reply.data.list)
    update()
    return toText(invoices.value) !== toText(chosenInvoices)
  }

  onScopeDispose(invoiceChoice.clear)
  return { invoices, update, haveChanged }
}
