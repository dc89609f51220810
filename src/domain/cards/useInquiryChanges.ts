import { computed, watch } from 'vue'
import { getChangedRows } from './inquiryTerms'
import type { InquiryTerms } from './inquiryTerms'
import type { QuickQuoteForm } from './quotes'

/** Fields of the form for a quote. */
interface QuoteFields extends QuickQuoteForm {
  /** The inquiry as it was when the user began to type, as JSON. Belongs to the draft, which can be days old. */
  typedFor: string
}

/** Finds out what the owner of an inquiry has changed since the user began to type a quote. */
export function useInquiryChanges(inquiry: () => InquiryTerms, quote: QuoteFields) {
  watch(
    () => Boolean(quote.price || quote.quantity || quote.remark),
    hasInput => {
      if (!hasInput) quote.typedFor = ''
      else quote.typedFor ||= JSON.stringify(inquiry())
    },
  )
  const changedRows = computed(() =>
    quote.typedFor ? getChangedRows(JSON.parse(quote.typedFor) as InquiryTerms, inquiry()) : [],
  )

  const getRowsAsJson = () => JSON.stringify(inquiry().rows)
  /** The rows that an error message has asked the user to check. */
  let announcedRows = ''

  return {
    changedRows,
    /** For the form. `before` is the earlier value of a changed row. */
    shownRows: computed(() =>
      inquiry()
        .rows.map(row => changedRows.value.find(({ label }) => label === row.label) ?? { ...row, before: undefined })
        .filter(({ value, before }) => value || before),
    ),
    /** Whether the user doesn't know the latest change yet. */
    hasNewChange: () => changedRows.value.length > 0 && getRowsAsJson() !== announcedRows,
    /** Call this when an error message asks the user to check the inquiry. */
    markAsAnnounced() {
      announcedRows = getRowsAsJson()
    },
  }
}
