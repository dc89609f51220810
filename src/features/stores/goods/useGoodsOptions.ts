import { computed } from 'vue'
import { getFreightTemplates, getStoreCategories } from '@/api/goodsAdmin'
import type { Id } from '@/api/parameters'
import { onPageShow } from '@/platform/pages'
import { getNoOptionsText } from '@/screen/getNoOptionsText'
import { useLoad } from '@/screen/useLoad'
import type { Option } from '@/ui/option'
import type { GoodsFields } from './goodsForm'

export const taxOptions = [
  { value: 1, label: '含税' },
  { value: 2, label: '不含税' },
  { value: 0, label: '不说明' },
]

/**
 * Adds the option that nothing is chosen (0). While the options are missing and one of them is chosen, there is no
 * option at all: the sheet could only remove the choice.
 */
const withNone = (label: string, chosen: number, loadedOptions?: Option<number>[]) =>
  loadedOptions || !chosen ? [{ value: 0, label }, ...(loadedOptions ?? [])] : []

/** Options of the product form. `…Status` says why a list has none yet: it is loading, or that has failed. */
export function useGoodsOptions(merId: Id, fields: GoodsFields) {
  const storeCategories = useLoad(() => getStoreCategories(merId), { lazy: true })
  const freightTemplates = useLoad(() => getFreightTemplates(merId), { lazy: true })
  // Pages that are opened from the form can create further options.
  onPageShow(() => {
    for (const options of [storeCategories, freightTemplates]) void options.reload({ silent: true })
  })

  const storeCategoryOptions = computed(() => {
    const options = storeCategories.data?.map(row => ({ value: row.store_category_id, label: row.cate_name }))
    return withNone('不分类', fields.classId, options)
  })
  const storeCategoryStatus = computed(() =>
    storeCategories.data ? undefined : getNoOptionsText(storeCategories, '店铺分类'),
  )

  const freightOptions = computed(() => {
    const options = freightTemplates.data?.map(({ temp_id, name }) => ({ value: temp_id, label: name }))
    return withNone('包邮', fields.freightId, options)
  })
  const freightStatus = computed(() =>
    freightTemplates.data ? undefined : getNoOptionsText(freightTemplates, '运费模板'),
  )

  /** Products from the merchants' website can have another warranty, which is offered as well. */
  const warrantyOptions = computed(() => {
    const years = [...new Set([0, 1, 2, 3, 5, fields.warranty])].sort((one, other) => one - other)
    return years.map(value => ({ value, label: value ? `${value}年` : '无质保' }))
  })

  return { storeCategoryOptions, storeCategoryStatus, freightOptions, freightStatus, warrantyOptions }
}
