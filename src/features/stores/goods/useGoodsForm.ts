import { watch } from 'vue'
import { getGoodsRecord } from '@/api/goodsAdmin'
import { toast } from '@/platform/feedback'
import { pages, replacePage, usePage } from '@/platform/pages'
import { savePendingUploads } from '@/screen/pendingUploads'
import { useForm } from '@/screen/useForm'
import { withTimeout } from '@/session/lostReply'
import { findCategoryPath } from './categories'
import { createEmptyGoods, getFieldLabel, getGoodsChange, getGoodsErrors, toGoodsFields } from './goodsForm'
import type { GoodsFields } from './goodsForm'
import { saveGoods } from './saveGoods'
import { findUploadPlaceholders, getPendingFileName } from './uploadPlaceholder'

const FIRST_PAGE = '/pages/product/addGoods/index'

/**
 * Maximum wait in milliseconds before the next page opens. The page that saves the form loads the product again anyway.
 */
const RELOAD_TIMEOUT = 2000

/** The product that a page has loaded, for the next page. */
let lastLoaded: { id?: string; savedFields?: GoodsFields } = {}

/**
 * The product form has three pages, which edit the same draft: the main fields, further options, and the description.
 * Only the first one passes `openNext`, which runs instead of sending. The other pages need the first one below them on
 * the page stack. If a link opens them directly, they redirect to it.
 */
export function useGoodsForm(openNext?: () => unknown) {
  const { query } = usePage<typeof FIRST_PAGE>()
  const { mer_id = '', product_id: id } = query
  const isFirstPage = openNext !== undefined
  if (!isFirstPage && !pages.value.some(({ path }) => path === FIRST_PAGE)) void replacePage(FIRST_PAGE, query)

  let savedFields: GoodsFields | undefined
  async function loadRecord() {
    const { data } = await getGoodsRecord(mer_id, id!)
    // The previous `savedFields` tell `toGoodsFields` how many pieces had been sold at the first load.
    savedFields = toGoodsFields(data, await findCategoryPath(data.cate_id), savedFields)
    lastLoaded = { id, savedFields }
    return { fields: savedFields }
  }

  async function load(isBeforeSaving: boolean) {
    // The first page saves nothing. It reloads before it opens the next one, but doesn't wait for long.
    if (isFirstPage && isBeforeSaving) return withTimeout(loadRecord(), RELOAD_TIMEOUT).catch(() => ({}))
    const canReuse = !isFirstPage && !isBeforeSaving && lastLoaded.id === id
    if (!canReuse) return loadRecord()
    savedFields = lastLoaded.savedFields
    return { fields: savedFields }
  }

  const form = useForm(`goods_${mer_id}`, {
    id,
    fields: createEmptyGoods(),
    load: id ? load : undefined,
    check: getGoodsErrors,
    getFieldLabel,
    async send(fields) {
      if (openNext) {
        openNext()
        return false // nothing was sent
      }
      if (findUploadPlaceholders(fields).length) {
        toast('商品详情里还有图片没有上传完')
        return false
      }
      await saveGoods(mer_id, getGoodsChange(fields, savedFields), id)
    },
    successText: '提交成功',
    failureText: '提交失败，请重试',
    sharedDraft: !isFirstPage, // the other pages continue the draft of the first one
  })

  // Keeps pending uploads on the phone while the form contains them.
  const getPendingFileNames = () => findUploadPlaceholders(form.fields).map(getPendingFileName)
  watch(
    () => (form.loadState.data ? getPendingFileNames().join() : undefined),
    () => savePendingUploads(`goods ${mer_id} ${id ?? ''}`, getPendingFileNames()),
  )
  return form
}
