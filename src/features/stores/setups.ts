import { getFreightTemplates, getSpecTemplates, getStoreClasses, saveFreightTemplate, saveSpecTemplate, saveStoreClass } from '@/api/goodsAdmin'
import type { Id } from '@/api/parameters'
import { createAdding } from './adding'

/** What a merchant sets up once and uses for many products. */
function createSetup<Row extends { create_time: string }, Key extends keyof Row & string, Name extends keyof Row>(
  key: Key,
  name: Name,
  list: (merId: Id) => Promise<{ data: Row[] }>,
  save: (merId: Id, row: Omit<Row, Key | 'create_time'> & { [Named in Key]?: Id }) => Promise<unknown>,
) {
  type Body = Parameters<typeof save>[1]
  const adding = createAdding<Body, Name & keyof Body>(key, { name: name as Name & keyof Body, add: save, list })
  return {
    key,
    list,
    isAdding: adding.isRunning,
    save: (merId: Id, row: Body, id?: Id) => id ? save(merId, { ...row, [key]: id }) : adding.run({ merId, row }),
  }
}

export const storeClasses = createSetup('store_category_id', 'cate_name', getStoreClasses, saveStoreClass)
export const specTemplates = createSetup('template_id', 'name', getSpecTemplates, saveSpecTemplate)
export const freightTemplates = createSetup('temp_id', 'name', getFreightTemplates, saveFreightTemplate)
