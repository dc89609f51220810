import { computed, ref, shallowRef, watch } from 'vue'
import { toast } from '@/platform/feedback'
import { toHalfWidth } from '@/platform/handleImeComposition'
import { useReload } from '@/screen/useReload'
import { useStaleGuard } from '@/screen/useStaleGuard'
import type { RequestError } from '@/session/errors'
import type { CardFormFields, Category, Model } from './form'
import { kinds } from './kinds'
import type { AnyKind } from './kinds'
import { modelCatalogs } from './modelCatalogs'
import { findModel, sortModels, suggestModels } from './models'
import { normalizeSupplyCardModelText } from './texts'

interface LoadOptions {
  /** Shows no toast after a failure. */
  silent?: boolean
}

/**
 * Loads the categories and models for the form. Finds the category and the model that the user has typed, and creates
 * a new model when there is none. Categories load when `isActive` becomes true.
 */
export function useModelSelection(kind: AnyKind, form: CardFormFields, isActive: () => boolean) {
  const catalogName = kinds[kind].catalog
  const catalog = modelCatalogs[catalogName]
  const categories = shallowRef<readonly Category[]>()
  const models = shallowRef<readonly Model[]>()
  const category = computed(() => categories.value?.find(({ name }) => name === form.category))
  const model = computed(() => findModel(models.value ?? [], form.modelText))
  const categoriesFailed = ref(false)
  const modelsFailed = ref(false)
  const guard = useStaleGuard()
  /** The newest load. Submitting the form waits for it. */
  let pendingLoad: Promise<void> | undefined
  const loadCategories = (options?: LoadOptions) => (pendingLoad = fetchCategories(options))
  const loadModels = (options?: LoadOptions) => (pendingLoad = fetchModels(options))

  async function fetchCategories({ silent = false }: LoadOptions = {}) {
    categoriesFailed.value = false
    try {
      categories.value = await catalog.fetchCategories()
    } catch {
      categoriesFailed.value = !categories.value
      if (!silent) toast('品类加载失败')
    }
  }

  async function fetchModels({ silent = false }: LoadOptions = {}) {
    const isCurrent = guard.start()
    models.value = undefined
    modelsFailed.value = false
    if (!category.value) return
    try {
      const loadedModels = await catalog.fetchModels(category.value)
      if (isCurrent()) models.value = sortModels(loadedModels)
    } catch {
      if (!isCurrent()) return
      modelsFailed.value = true
      if (!silent) toast('型号加载失败')
    }
  }

  watch(category, () => loadModels(), { flush: 'sync' }) // at once, so that submitting the form waits for it
  watch(
    isActive,
    isNowActive => {
      if (isNowActive && !categories.value) void loadCategories()
    },
    { immediate: true },
  )

  // Missing models also load again while the user types one, because they are its suggestions.
  useReload(() => (categoriesFailed.value ? loadCategories({ silent: true }) : loadModels({ silent: true })), {
    hasFailed: () => isActive() && (categoriesFailed.value || modelsFailed.value),
  })
  watch(
    () => form.modelText,
    () => {
      if (modelsFailed.value) void loadModels({ silent: true })
    },
  )

  function selectCategory(name: string) {
    if (name !== form.category) Object.assign(form, { category: name, modelText: '' })
  }

  /** A new model may have been created although the reply was lost. The lists are then reloaded before the next try. */
  let mayHaveCreated = false

  async function createModel(parent: Category, modelName: string) {
    mayHaveCreated = true
    const createdModel = await catalog.createModel(parent, modelName).catch((error: RequestError) => {
      throw error.maybeApplied ? new Error('网络超时，请重试') : error
    })
    mayHaveCreated = false
    if (!createdModel.name) throw new Error('自定义内容返回异常')
    const newModel = { ...createdModel, isCustom: true } // the reply may not say so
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
    if (mayHaveCreated || !categories.value) void loadCategories()
    await waitForLoad()
    if (category.value && !models.value) await loadModels()
    const selectedCategory = category.value
    if (!categories.value || (selectedCategory && !models.value)) return undefined
    if (!selectedCategory) throw new Error('请选择品类')
    // With `path`, a model's name may begin with its category: GPU / A100 becomes A100.
    if (catalogName === 'path') form.modelText = normalizeSupplyCardModelText(form.modelText, selectedCategory.name)
    const selectedModel = model.value ?? (await createModel(selectedCategory, toHalfWidth(form.modelText).trim()))
    const isMarket = catalogName === 'market'
    if (!(isMarket ? selectedModel.code : selectedModel.id)) throw new Error('请选择型号')
    // A model with its category's code is the category itself, not a product in it.
    if (isMarket && selectedModel.code.toLowerCase() === selectedCategory.code.toLowerCase())
      throw new Error('型号信息已变化，请重新选择型号')
    return { category: selectedCategory, model: selectedModel }
  }

  return {
    categories,
    categoriesFailed,
    model,
    suggestions: computed(() => suggestModels(models.value ?? [], form.modelText)),
    loadCategories: () => void loadCategories(),
    selectCategory,
    resolveModel,
  }
}
