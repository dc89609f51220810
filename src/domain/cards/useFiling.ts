import { computed, ref, shallowRef } from 'vue'
import { createMarketCustomProduct, getMarketCategories, getMarketProducts } from '@/api/market'
import { createGroupSupplyCustomCategory, getGroupSupplyCategories } from '@/api/supply'
import type { SupplyCategoryRecord } from '@/api/supply'
import { showLoading, toast } from '@/platform/feedback'
import { useCurrent } from '@/screen/useCurrent'
import { getErrorMessage } from '@/session/errors'
import type { CardForm, Category, Model } from './form'
import type { CardKind } from './kinds'
import { findModel, sortModels, suggestModels } from './models'
import { normalizeSupplyCardModelText } from './texts'

const toModel = ({ category_id: id, category_name: name, is_custom }: SupplyCategoryRecord): Model => ({ id, code: '', name, isCustom: is_custom })

/** Inquiries are filed in the market, the others in a list of their own, which comes with all of its models. */
const market = {
  categories: async () => (await getMarketCategories()).data.map(({ code, name }): Category => ({ id: code, code, name })),
  models: async ({ code }: Category) => (await getMarketProducts(code)).data.list.map(({ id, code, name }): Model => ({ id, code, name })),
  create: async ({ code }: Category, name: string): Promise<Model> => {
    const { data } = await createMarketCustomProduct({ category_code: code, name })
    return { id: data.id, code: data.code, name: data.name, isCustom: true }
  },
}
const supply: typeof market = {
  categories: async () => (await getGroupSupplyCategories()).data.map(({ category_id: id, category_name: name, children = [] }) => ({ id, code: '', name, models: sortModels(children.map(toModel)) })),
  models: async ({ models = [] }) => [...models],
  create: async ({ id: pid }, name) => ({ ...toModel((await createGroupSupplyCustomCategory({ pid, category_name: name })).data), isCustom: true }),
}

/** Finds the category and the model for a form, and adds a model that nobody has named yet. */
export function useFiling(form: CardForm) {
  const lists = { market: shallowRef<readonly Category[]>(), supply: shallowRef<readonly Category[]>() }
  const kind = ref<CardKind>('inquiry')
  const source = computed(() => kind.value === 'inquiry' ? 'market' : 'supply')
  const server = computed(() => ({ market, supply })[source.value])
  const models = shallowRef<readonly Model[]>([])
  const current = useCurrent()
  /** Somebody who is quicker than the line waits for this. */
  let loading: Promise<void> | undefined
  const missesCategories = ref(false)
  let missesModels = false

  async function loadCategories(next: CardKind) {
    kind.value = next
    models.value = []
    missesCategories.value = missesModels = false
    current.cancel()
    const list = lists[source.value]
    try {
      if (!list.value?.length) list.value = await server.value.categories()
    } catch {
      if (kind.value !== next) return // the form is open for another kind by now
      missesCategories.value = true
      return toast('品类加载失败')
    }
    if (kind.value !== next) return
    // A copy of an older card only knows the name.
    const named = list.value.find(({ name }) => name === form.category?.name)
    if (!named || form.category === named) return
    form.category = named
    loading = loadModels(named)
  }

  async function loadModels(category: Category) {
    const isWanted = current.begin()
    models.value = []
    missesModels = false
    try {
      const list = await server.value.models(category)
      if (!isWanted()) return
      models.value = sortModels(list)
      type(form.modelText) // it may have been typed meanwhile
    } catch {
      if (!isWanted()) return
      missesModels = true
      toast('型号加载失败')
    }
  }

  function choose(category: Category) {
    Object.assign(form, { category, model: undefined, modelText: '' })
    loading = loadModels(category)
  }

  /** What is typed stays as it is typed; the model that it names is known all the same. */
  function type(text: string) {
    form.modelText = text
    form.model = findModel(models.value, text)
  }

  function pick(model: Model) {
    form.modelText = model.name
    form.model = model
  }

  /** Before the form goes out: answers whether its model is one of the list by now. */
  async function settle() {
    await loading
    const { category } = form
    // Without the list nobody knows whether the model is a new one.
    if (missesModels && category) await (loading = loadModels(category))
    if (missesModels) return false
    if (form.model) return true
    const name = (kind.value === 'product' ? normalizeSupplyCardModelText(form.modelText, category?.name) : form.modelText).trim()
    type(name)
    if (!name || !category || form.model) return true
    const endLoading = showLoading('处理中')
    try {
      const made = await server.value.create(category, name)
      if (!made.name) throw new Error('自定义内容返回异常')
      models.value = sortModels([...models.value.filter(model => model.name !== made.name), made])
      const list = lists[source.value]
      list.value = list.value?.map(other => other.id === category.id && other.models ? { ...other, models: models.value } : other)
      pick(made)
      return true
    } catch (error) {
      toast(getErrorMessage(error, '创建失败'))
      return false
    } finally {
      endLoading()
    }
  }

  return {
    categories: computed(() => lists[source.value].value),
    missesCategories,
    suggestions: computed(() => suggestModels(models.value, form.modelText)),
    loadCategories,
    choose,
    type,
    pick,
    settle,
  }
}
