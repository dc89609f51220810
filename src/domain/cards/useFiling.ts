import { computed, ref, shallowRef, watch } from 'vue'
import { createMarketCustomProduct, getMarketCategories, getMarketProducts } from '@/api/market'
import type { NamedProduct } from '@/api/market'
import type { Id } from '@/api/parameters'
import { createGroupSupplyCustomCategory, getGroupSupplyCategories } from '@/api/supply'
import type { SupplyCategoryRecord } from '@/api/supply'
import { toast } from '@/platform/feedback'
import { toHalfWidth } from '@/platform/handleImeComposition'
import { useStaleGuard } from '@/screen/useStaleGuard'
import type { RequestError } from '@/session/errors'
import type { Category, Model, TypedCard } from './form'
import { kinds } from './kinds'
import type { AnyKind } from './kinds'
import { findModel, sortModels, suggestModels } from './models'
import { normalizeSupplyCardModelText } from './texts'

/** `isNew` marks the model as the user's own, even if the response doesn't. */
const toModel = ({ id, code = '', name, product_status: condition, is_custom }: Partial<NamedProduct> & { id: Id, name: string }, isNew = false): Model => ({ id, code, name, condition, isCustom: isNew || is_custom === true })
const fromSupply = ({ category_id: id, category_name: name, ...model }: SupplyCategoryRecord) => ({ ...model, id, name })

const market = {
  categories: async () => (await getMarketCategories()).data.map(({ code, name }): Category => ({ id: code, code, name })),
  models: async ({ code }: Category) => (await getMarketProducts(code)).data.list.map(product => toModel(product)),
  create: async ({ code }: Category, name: string) => toModel((await createMarketCustomProduct({ category_code: code, name })).data, true),
}

/** Supply categories arrive with all of their models. */
const supply: typeof market = {
  categories: async () => (await getGroupSupplyCategories()).data.map(({ category_id: id, category_name: name, children = [] }) => ({ id, code: '', name, models: children.map(model => toModel(fromSupply(model))) })),
  models: async ({ models = [] }) => [...models],
  create: async ({ id: pid }, name) => toModel(fromSupply((await createGroupSupplyCustomCategory({ pid, category_name: name })).data), true),
}

/** Finds the category and the model that the form names, and creates a new model when there is none. */
export function useFiling(kind: AnyKind, form: TypedCard, isActive: () => boolean) {
  const { goods } = kinds[kind]
  const server = goods === 'market' ? market : supply
  const categories = shallowRef<readonly Category[]>()
  const models = shallowRef<readonly Model[]>()
  const category = computed(() => categories.value?.find(({ name }) => name === form.category))
  const model = computed(() => findModel(models.value ?? [], form.modelText))
  const categoriesFailed = ref(false)
  const guard = useStaleGuard()
  /** The newest load. Submitting the form waits for it. */
  let loading: Promise<void> | undefined

  async function loadCategories() {
    categoriesFailed.value = false
    try {
      categories.value = await server.categories()
    } catch {
      categoriesFailed.value = !categories.value
      toast('品类加载失败')
    }
  }

  async function loadModels() {
    const isNewest = guard.start()
    models.value = undefined
    if (!category.value) return
    try {
      const found = await server.models(category.value)
      if (isNewest()) models.value = sortModels(found)
    } catch {
      if (isNewest()) toast('型号加载失败')
    }
  }

  watch(category, () => { loading = loadModels() }, { flush: 'sync' })
  watch(isActive, (now) => { if (now && !categories.value) loading = loadCategories() }, { immediate: true })

  function selectCategory(name: string) {
    if (name !== form.category) Object.assign(form, { category: name, modelText: '' })
  }

  /** A new model may have been created although the response was lost. The lists are then reloaded before the next try. */
  let mayHaveCreated = false

  async function create({ code, id, name }: Category, text: string) {
    mayHaveCreated = true
    const created = await server.create({ code, id, name }, text).catch((error: RequestError) => { throw error.maybeApplied ? new Error('网络超时，请重试') : error })
    mayHaveCreated = false
    if (!created.name) throw new Error('自定义内容返回异常')
    const newModels = sortModels([...models.value!.filter(other => other.name !== created.name), created])
    categories.value = categories.value!.map(other => other.name === name && other.models ? { ...other, models: newModels } : other)
    models.value = newModels
    form.modelText = created.name
    return created
  }

  /**
   * Finds the category and model before the form is sent. Returns undefined when the lists can't be loaded; a toast has
   * said so.
   */
  async function resolveModel() {
    if (mayHaveCreated || !categories.value) loading = loadCategories()
    for (let awaited; awaited !== loading;) await (awaited = loading)
    if (category.value && !models.value) await (loading = loadModels())
    const chosen = category.value
    if (!categories.value || (chosen && !models.value)) return undefined
    if (!chosen) throw new Error('请选择品类')
    if (goods === 'path') form.modelText = normalizeSupplyCardModelText(form.modelText, chosen.name)
    const found = model.value ?? await create(chosen, toHalfWidth(form.modelText).trim())
    if (!(goods === 'market' ? found.code : found.id)) throw new Error('请选择型号')
    if (goods === 'market' && found.code.toLowerCase() === chosen.code.toLowerCase()) throw new Error('型号信息已变化，请重新选择型号')
    return { category: chosen, model: found }
  }

  return {
    categories,
    categoriesFailed,
    model,
    suggestions: computed(() => suggestModels(models.value ?? [], form.modelText)),
    loadCategories: () => { loading = loadCategories() },
    selectCategory,
    resolveModel,
  }
}
