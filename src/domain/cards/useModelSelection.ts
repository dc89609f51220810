import { computed, ref, shallowRef, watch } from 'vue'
import { createMarketCustomProduct, getMarketCategories, getMarketProducts } from '@/api/market'
import type { NamedProduct } from '@/api/market'
import type { Id } from '@/api/parameters'
import { createGroupSupplyCustomCategory, getGroupSupplyCategories } from '@/api/supply'
import type { SupplyCategoryRecord } from '@/api/supply'
import { toast } from '@/platform/feedback'
import { toHalfWidth } from '@/platform/handleImeComposition'
import { useReload } from '@/screen/useReload'
import { useStaleGuard } from '@/screen/useStaleGuard'
import type { RequestError } from '@/session/errors'
import type { CardFormFields, Category, Model } from './form'
import { kinds } from './kinds'
import type { AnyKind } from './kinds'
import { findModel, sortModels, suggestModels } from './models'
import { normalizeSupplyCardModelText } from './texts'

/** `isNew`: the user has just created the model. The reply may not say so. */
const toModel = (
  { id, code = '', name, product_status: condition, is_custom }: Partial<NamedProduct> & { id: Id; name: string },
  isNew = false,
): Model => ({ id, code, name, condition, isCustom: isNew || is_custom === true })
const renameSupplyFields = ({ category_id: id, category_name: name, ...model }: SupplyCategoryRecord) => ({
  ...model,
  id,
  name,
})

const marketCatalog = {
  fetchCategories: async () =>
    (await getMarketCategories()).data.map(({ code, name }): Category => ({ id: code, code, name })),
  fetchModels: async ({ code }: Category) => (await getMarketProducts(code)).data.list.map(product => toModel(product)),
  createModel: async ({ code }: Category, name: string) =>
    toModel((await createMarketCustomProduct({ category_code: code, name })).data, true),
}

/** Supply categories arrive with all of their models. */
const supplyCatalog: typeof marketCatalog = {
  fetchCategories: async () =>
    (await getGroupSupplyCategories()).data.map(({ category_id: id, category_name: name, children = [] }) => ({
      id,
      code: '',
      name,
      models: children.map(model => toModel(renameSupplyFields(model))),
    })),
  fetchModels: async ({ models = [] }) => [...models],
  createModel: async ({ id: pid }, name) =>
    toModel(renameSupplyFields((await createGroupSupplyCustomCategory({ pid, category_name: name })).data), true),
}

/**
 * Loads the categories and models for the form. Finds the category and the model that the user has typed, and creates
 * a new model when there is none. Categories load when `isActive` becomes true.
 */
export function useModelSelection(kind: AnyKind, form: CardFormFields, isActive: () => boolean) {
  const { catalog } = kinds[kind] // `market`: products with codes; `category` and `path`: supply categories with ids
  const catalogApi = catalog === 'market' ? marketCatalog : supplyCatalog
  const categories = shallowRef<readonly Category[]>()
  const models = shallowRef<readonly Model[]>()
  const category = computed(() => categories.value?.find(({ name }) => name === form.category))
  const model = computed(() => findModel(models.value ?? [], form.modelText))
  const categoriesFailed = ref(false)
  const modelsFailed = ref(false)
  const guard = useStaleGuard()
  /** The newest load. Submitting the form waits for it. */
  let pendingLoad: Promise<void> | undefined

  async function loadCategories({ silent = false } = {}) {
    categoriesFailed.value = false
    try {
      categories.value = await catalogApi.fetchCategories()
    } catch {
      categoriesFailed.value = !categories.value
      if (!silent) toast('品类加载失败')
    }
  }

  async function loadModels({ silent = false } = {}) {
    const isCurrent = guard.start()
    models.value = undefined
    modelsFailed.value = false
    if (!category.value) return
    try {
      const loadedModels = await catalogApi.fetchModels(category.value)
      if (isCurrent()) models.value = sortModels(loadedModels)
    } catch {
      if (!isCurrent()) return
      modelsFailed.value = true
      if (!silent) toast('型号加载失败')
    }
  }

  watch(
    category,
    () => {
      pendingLoad = loadModels()
    },
    { flush: 'sync' },
  )
  watch(
    isActive,
    isNowActive => {
      if (isNowActive && !categories.value) pendingLoad = loadCategories()
    },
    { immediate: true },
  )

  // Missing models also load again while the user types one, because they are its suggestions.
  useReload(
    () => (pendingLoad = categoriesFailed.value ? loadCategories({ silent: true }) : loadModels({ silent: true })),
    { hasFailed: () => isActive() && (categoriesFailed.value || modelsFailed.value) },
  )
  watch(
    () => form.modelText,
    () => {
      if (modelsFailed.value) pendingLoad = loadModels({ silent: true })
    },
  )

  function selectCategory(name: string) {
    if (name !== form.category) Object.assign(form, { category: name, modelText: '' })
  }

  /** A new model may have been created although the reply was lost. The lists are then reloaded before the next try. */
  let mayHaveCreated = false

  async function createModel(parent: Category, modelName: string) {
    mayHaveCreated = true
    const newModel = await catalogApi.createModel(parent, modelName).catch((error: RequestError) => {
      throw error.maybeApplied ? new Error('网络超时，请重试') : error
    })
    mayHaveCreated = false
    if (!newModel.name) throw new Error('自定义内容返回异常')
    const newModels = sortModels([...models.value!.filter(other => other.name !== newModel.name), newModel])
    // Only supply categories contain their models.
    categories.value = categories.value!.map(other =>
      other.name === parent.name && other.models ? { ...other, models: newModels } : other,
    )
    models.value = newModels
    form.modelText = newModel.name
    return newModel
  }

  /** Waits for the newest load, even if it starts during the wait. */
  async function waitForLoad() {
    let finishedLoad: typeof pendingLoad
    while (finishedLoad !== pendingLoad) {
      finishedLoad = pendingLoad
      await finishedLoad
    }
  }

  /**
   * Finds the category and model before the form is sent. Returns undefined when the lists can't be loaded; a toast has
   * said so.
   */
  async function resolveModel() {
    if (mayHaveCreated || !categories.value) pendingLoad = loadCategories()
    await waitForLoad()
    if (category.value && !models.value) await (pendingLoad = loadModels())
    const selectedCategory = category.value
    if (!categories.value || (selectedCategory && !models.value)) return undefined
    if (!selectedCategory) throw new Error('请选择品类')
    // With `path`, a model's name may begin with its category: GPU / A100 becomes A100.
    if (catalog === 'path') form.modelText = normalizeSupplyCardModelText(form.modelText, selectedCategory.name)
    const selectedModel = model.value ?? (await createModel(selectedCategory, toHalfWidth(form.modelText).trim()))
    if (!(catalog === 'market' ? selectedModel.code : selectedModel.id)) throw new Error('请选择型号')
    // A model with its category's code is the category itself, not a product in it.
    if (catalog === 'market' && selectedModel.code.toLowerCase() === selectedCategory.code.toLowerCase())
      throw new Error('型号信息已变化，请重新选择型号')
    return { category: selectedCategory, model: selectedModel }
  }

  return {
    categories,
    categoriesFailed,
    model,
    suggestions: computed(() => suggestModels(models.value ?? [], form.modelText)),
    loadCategories: () => {
      pendingLoad = loadCategories()
    },
    selectCategory,
    resolveModel,
  }
}
