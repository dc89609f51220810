import { computed, watch } from 'vue'
import type { Ref } from 'vue'
import { getMarketCategories, getMarketProductConditions, getMarketProducts } from '@/api/market'
import { getNoOptionsText } from '@/screen/getNoOptionsText'
import { useLoad } from '@/screen/useLoad'
import type { Option } from '@/ui/option'
import { toQuoteOptions } from './ownQuote'
import type { OwnQuote } from './ownQuote'

/** Adds the quote's own value to the options if they don't contain it, or haven't loaded. */
const withQuoteValue = (options: Option<string>[] = [], value: string, label: string) =>
  !value || options.some(option => option.value === value) ? options : [{ value, label }, ...options]

/** Options of the quote form. They load when its sheet opens. The products are those of the selected category. */
export function useQuoteOptions(open: Ref<boolean>, quote: OwnQuote, form: { category: string; product: string }) {
  const conditions = useLoad(async () => ({ data: toQuoteOptions((await getMarketProductConditions()).data.list) }), {
    lazy: true,
  })
  const categories = useLoad(async () => ({ data: toQuoteOptions((await getMarketCategories()).data) }), { lazy: true })
  const products = useLoad(
    async () => {
      const category = form.category
      return { data: { category, options: toQuoteOptions((await getMarketProducts(category)).data.list) } }
    },
    { lazy: true },
  )
  watch(
    open,
    isOpen => {
      if (!isOpen) return
      for (const options of [conditions, categories, products]) void options.reload({ silent: true })
    },
    { immediate: true },
  )

  const conditionOptions = computed(() => withQuoteValue(conditions.data, quote.status, quote.statusText))
  const categoryOptions = computed(() => withQuoteValue(categories.data, quote.category, quote.category.toUpperCase()))
  const productOptions = computed(() => {
    const loadedOptions = products.data?.category === form.category ? products.data.options : undefined
    if (form.category !== quote.category) return loadedOptions ?? []
    return withQuoteValue(loadedOptions, quote.code, quote.name)
  })
  const noProductsText = computed(() => getNoOptionsText(products, '产品'))

  /** Also selects the first product of the category. */
  async function selectCategory(category: string) {
    if (category === form.category) return
    Object.assign(form, { category, product: '' })
    await products.reload({ silent: true })
    if (form.category === category && !form.product) form.product = productOptions.value[0]?.value ?? ''
  }

  return { conditionOptions, categoryOptions, productOptions, noProductsText, selectCategory }
}
