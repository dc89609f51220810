import { watch } from 'vue'
import { getGoodsRecord } from '@/api/goodsAdmin'
import { toast } from '@/platform/feedback'
import { closePage, pages, replacePage, usePage } from '@/platform/pages'
import { useForm } from '@/screen/useForm'
import { keepWaiting } from '@/screen/waitingPictures'
import { inTime } from '@/session/change'
import { findCategory } from './categories'
import { emptyGoods, findErrors, nameOf, readGoodsRecord, toChange } from './form'
import type { GoodsFields } from './form'
import { addingGoods, saveGoods } from './saving'
import { findWaiting, keptName } from './waiting'

const FIRST = '/pages/product/addGoods/index'

/** In ms. The last page asks again: who goes on to it doesn't have to wait for long. */
const SOON = 2000

/** What a page has read, for the next one. */
let latest: { id?: string, known?: GoodsFields } = {}

/**
 * The goods form is spread over three pages, and all of them show and change the same product. The first one has its own
 * `goOn` in place of sending; without it there is nothing to go on with.
 */
export function useGoodsForm(goOn?: () => unknown) {
  const { query } = usePage<typeof FIRST>()
  const { mer_id = '', product_id: id } = query
  if (!goOn && !pages.value.some(({ path }) => path === FIRST)) void replacePage(FIRST, query)

  let known: GoodsFields | undefined
  async function read() {
    const { data } = await getGoodsRecord(mer_id, id!)
    known = readGoodsRecord(data, await findCategory(data.cate_id), known)
    latest = { id, known }
    return { fields: known }
  }

  async function load(again: boolean) {
    if (again && goOn) return inTime(read(), SOON).catch(() => ({}))
    if (again || goOn || latest.id !== id) return read()
    known = latest.known
    return { fields: known }
  }

  const form = useForm(`goods_${mer_id}`, {
    id,
    fields: emptyGoods(),
    load: id ? load : undefined,
    check: findErrors,
    nameOf,
    async send(fields) {
      if (goOn) {
        goOn()
        return false
      }
      if (findWaiting(fields).length) {
        toast('商品详情里还有图片没有上传完')
        return false
      }
      await saveGoods(mer_id, toChange(fields, known), id)
      for (const page of pages.value) if (page.path === FIRST) closePage(page)
    },
    isRunning: () => !id && addingGoods.isRunning(mer_id),
    done: '提交成功',
    failed: '提交失败，请重试',
    further: !goOn,
  })

  // The phone keeps what is on its way for as long as the form waits for it.
  watch(() => form.loaded.data ? findWaiting(form.fields).join() : undefined, () => keepWaiting(`goods ${mer_id} ${id ?? ''}`, findWaiting(form.fields).map(keptName)))
  return form
}
