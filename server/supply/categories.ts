import type { SupplyCategoryRecord } from '@/api/supply'
import { createRoutes, refuse, textOf } from '../routes'
import type { World } from '../world'
import { productsOf } from '../world/market'
import { categories } from '../world/seed/market'
import { state } from '../world/state'

export const routes = createRoutes()

/** A category with its models. */
interface Place extends SupplyCategoryRecord { children: SupplyCategoryRecord[] }

const CUSTOM_FROM = 9000
const extraModels: Record<string, string[]> = { GPU: ['RTX 4090 24G 涡轮双宽', 'RTX 4090 24G 三风扇', 'RTX 4090D 24G 公版'] }

const places = state<Place[]>('supply places', world => categories.map(({ code, name }, index) => ({
  category_id: index + 1,
  category_name: name,
  children: [...productsOf(world).filter(({ category }) => category === code).map(product => product.name), ...extraModels[name] ?? []]
    .map((category_name, row) => ({ category_id: (index + 1) * 100 + row, category_name })),
})))

routes.get<SupplyCategoryRecord[]>('chat/group/supply/categories', ({ world }) => places.of(world))

routes.post<SupplyCategoryRecord>('chat/group/supply/category/custom/create', ({ world, body }) => {
  const name = textOf(body.category_name) || refuse('请输入型号')
  const { children } = places.of(world).find(({ category_id }) => category_id === Number(body.pid)) ?? refuse('品类不存在')
  const known = children.find(({ category_name }) => category_name.toLowerCase() === name.toLowerCase())
  if (known) return known
  const made = { category_id: CUSTOM_FROM + places.of(world).flatMap(index => index.children).length, category_name: name, is_custom: true }
  children.push(made)
  return made
})

export function findModel(world: World, category_id: unknown) {
  for (const { category_name: category, children } of places.of(world)) {
    const model = children.find(child => child.category_id === Number(category_id))?.category_name
    if (model) return { category, model }
  }
  return refuse('请选择型号')
}
