import { createMarketCustomProduct, getMarketCategories, getMarketProducts } from '@/api/market'
import type { NamedProduct } from '@/api/market'
import { createGroupSupplyCustomCategory, getGroupSupplyCategories } from '@/api/supply'
import type { SupplyCategoryRecord } from '@/api/supply'
import type { Category, Model } from './form'

/** Where a card's category and model are chosen from. */
interface ModelCatalog {
  fetchCategories: () => Promise<Category[]>
  fetchModels: (category: Category) => Promise<Model[]>
  /** Adds a model of the user's own. */
  createModel: (category: Category, name: string) => Promise<Model>
}

const readProduct = ({ id, code, name, product_status: condition, is_custom: isCustom }: NamedProduct): Model => ({
  id,
  code,
  name,
  condition,
  isCustom,
})

/** The market's products, which have codes. */
const marketCatalog: ModelCatalog = {
  async fetchCategories() {
    const { data } = await getMarketCategories()
    return data.map(({ code, name }) => ({ id: code, code, name }))
  },
  async fetchModels({ code }) {
    const { data } = await getMarketProducts(code)
    return data.list.map(readProduct)
  },
  async createModel({ code }, name) {
    const { data } = await createMarketCustomProduct({ category_code: code, name })
    return readProduct(data)
  },
}

const readSupplyModel = ({
  category_id: id,
  category_name: name,
  product_status: condition,
  is_custom: isCustom,
}: SupplyCategoryRecord): Model => ({ id, code: '', name, condition, isCustom })

/** Supply categories, which have ids. They arrive with all of their models. */
const supplyCatalog: ModelCatalog = {
  async fetchCategories() {
    const { data } = await getGroupSupplyCategories()
    return data.map(({ category_id: id, category_name: name, children = [] }) => ({
      id,
      code: '',
      name,
      models: children.map(readSupplyModel),
    }))
  },
  fetchModels: async ({ models = [] }) => [...models],
  async createModel({ id: pid }, name) {
    const { data } = await createGroupSupplyCustomCategory({ pid, category_name: name })
    return readSupplyModel(data)
  },
}

export const modelCatalogs = { market: marketCatalog, category: supplyCatalog, path: supplyCatalog }
