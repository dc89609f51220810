import { ref, watch } from 'vue'
import type { TradeListing } from '@/api/trade'
import { tradeKinds } from '@/domain/trade/tradeKinds'
import type { TradeKind } from '@/domain/trade/tradeKinds'
import { showActionSheet, toast } from '@/platform/feedback'
import { replacePage, usePage } from '@/platform/pages'
import { useClosePage } from '@/screen/useClosePage'
import { useForm } from '@/screen/useForm'
import { findSavedChoices, loadCategories, loadCities } from './choices'
import { createEmptyFields, getListingErrors, readFields, buildListingRequest } from './form'
import type { ListingFields } from './form'
import { listingCalls } from './listingCalls'

/** Form for a listing. Without an `id`, it creates a new one. */
export function useListingForm(kind: TradeKind, id: string) {
  const { getOwnDetail, save, setStatus, publishedPage } = tradeKinds[kind]
  const page = usePage()
  const closePage = useClosePage()
  /** The listing on the server. */
  let savedListing: TradeListing | undefined
  /**
   * Whether a picture was removed in this form. If none is left, the server expects an empty URL, also for a new
   * listing.
   */
  const hasRemovedPicture = ref(false)

  async function load() {
    const { data } = await getOwnDetail(id)
    savedListing = data
    const [category, place] = await Promise.all([
      findSavedChoices(
        loadCategories,
        ({ value }) => value === data.category_pid,
        ({ value }) => value === data.category_id,
      ),
      findSavedChoices(
        loadCities,
        ({ label }) => label === data.province,
        ({ label }) => label === data.city,
      ),
    ])
    return { fields: readFields(data, category, place) }
  }

  /**
   * An offline listing goes online again only if the owner chooses so. Returns false after a cancellation, which keeps
   * the form open, and undefined if the listing stays offline.
   */
  async function saveExisting(fields: ListingFields) {
    const hadPictures = hasRemovedPicture.value || readFields(savedListing!, [], []).pictures.length > 0
    const request = buildListingRequest(kind, fields, { id, hadPictures })
    const isOffline = savedListing!.status === 2
    if (!isOffline) return (await save(request)).data.id
    const choice = await showActionSheet(['保存，并重新上架', '保存，仍保持下架'], page)
    if (choice === undefined) return false
    const goesOnline = choice === 0
    await save(request)
    await setStatus({ id, status: goesOnline ? 1 : 2 })
    if (goesOnline) return id
    toast('保存成功', 'success')
  }

  if (!id) listingCalls[kind].fetchExistingIds() // to find the new listing if its reply is lost
  const form = useForm(`listing_${kind}`, {
    id,
    fields: createEmptyFields(),
    load: id ? load : undefined,
    check: fields => getListingErrors(kind, fields),
    send: async fields =>
      id
        ? saveExisting(fields)
        : listingCalls[kind].run(buildListingRequest(kind, fields, { id, hadPictures: hasRemovedPicture.value })),
    // An offline listing has no id here, and the page closes.
    afterSend: listingId => (listingId ? replacePage(publishedPage, { id: listingId }) : closePage()),
  })

  watch(
    () => form.fields.pictures.length,
    (count, previousCount) => {
      if (previousCount > count) hasRemovedPicture.value = true
    },
  )

  return form
}
