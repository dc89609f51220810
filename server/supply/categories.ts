/*
 * Offers a world's product categories with their models, accepts models that users add themselves,
 * and turns a model id back into the names of category and model. The lists are built from the
 * market's products plus a few extra models. Adding a model pushes into the same arrays that the
 * list route returns and `findModel` searches, so a new id can be used in the next request.
 */
import type { SupplyCategoryRecord } from '@/api/supply'
import { createRoutes, refuse, toTrimmedText } from '../routes'
import type { World } from '../world'
import { productsOf } from '../world/market'
import { categories } from '../world/seed/market'
import { worldState } from '../world/worldState'

export const routes = createRoutes()

/** A category with its models. */
interface ModelCategory extends SupplyCategoryRecord {
  children: SupplyCategoryRecord[]
}

/** The ids of custom models are higher. */
const CUSTOM_ID_BASE = 9000
/** Models without a market price, by category. */
const extraModels: Record<string, string[]> = {
  GPU: ['RTX 4090 24G 涡轮双宽', 'RTX 4090 24G 三风扇', 'RTX 4090D 24G 公版'],
}

/**
 * Ids follow from the position: the third model of the second category gets 2 * 100 + 2 = 202.
 * They stay distinct while no category starts with more than 100 models.
 */
const modelCategories = worldState<ModelCategory[]>('model categories', world =>
  categories.map(({ code, name }, index) => ({
    category_id: index + 1,
    category_name: name,
    children: [
      ...productsOf(world)
        .filter(({ category }) => category === code)
        .map(product => product.name),
      ...(extraModels[name] ?? []),
    ].map((category_name, row) => ({ category_id: (index + 1) * 100 + row, category_name })),
  })),
)

routes.get<SupplyCategoryRecord[]>('chat/group/supply/categories', ({ world }) => modelCategories.of(world))

routes.post<SupplyCategoryRecord>('chat/group/supply/category/custom/create', ({ world, body }) => {
  const name = toTrimmedText(body.category_name) || refuse('请输入型号')
  const { children } =
    modelCategories.of(world).find(({ category_id }) => category_id === Number(body.pid)) ?? refuse('品类不存在')
  // A name that differs only in case gives the existing model, so nothing is added twice within a
  // category.
  const existing = children.find(({ category_name }) => category_name.toLowerCase() === name.toLowerCase())
  if (existing) return existing
  // Counts the models of all categories. With 40 in total, the new one gets 9040 and the next
  // 9041. Removing models would make ids repeat.
  const customModel = {
    category_id: CUSTOM_ID_BASE + modelCategories.of(world).flatMap(category => category.children).length,
    category_name: name,
    is_custom: true,
  }
  children.push(customModel)
  return customModel
})

export function findModel(world: World, category_id: unknown) {
  for (const { category_name: category, children } of modelCategories.of(world)) {
    const model = children.find(child => child.category_id === Number(category_id))?.category_name
    if (model) return { category, model }
  }
  return refuse('请选择型号')
}
