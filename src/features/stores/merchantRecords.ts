import {
  getFreightTemplates,
  getSpecTemplates,
  getStoreCategories,
  saveFreightTemplate,
  saveSpecTemplate,
  saveStoreCategory,
} from '@/api/goodsAdmin'
import type { Id } from '@/api/parameters'
import { createShopRecordCall } from './createShopRecordCall'

/**
 * Requests for a merchant's templates or categories, which many products share. `idField` is the field with the
 * record's id, `nameField` that with its name. `resultPage` is the title of the page that lists the records, where
 * users are told to look if the outcome is unknown.
 */
function createMerchantRecords<Row, IdField extends keyof Row & string, NameField extends keyof Row>(
  idField: IdField,
  nameField: NameField,
  resultPage: string,
  list: (merId: Id) => Promise<{ data: Row[] }>,
  save: (merId: Id, row: Omit<Row, IdField | 'create_time'> & { [Field in IdField]?: Id }) => Promise<unknown>,
) {
  type Body = Parameters<typeof save>[1]
  // `idField` is also the storage key of the call, because it is different for each kind of record.
  // The casts are necessary because the compiler can't see that `Body` has the same name field as `Row`.
  const createCall = createShopRecordCall<Body, NameField & keyof Body, IdField>(idField, {
    nameField: nameField as NameField & keyof Body,
    idField,
    resultPage,
    create: save,
    fetchRecords: list as never,
  })
  return {
    idField,
    list,
    /** Call it when the form for a new record opens. */
    fetchExistingIds: (merId: Id) => createCall.fetchExistingIds({ merId }),
    /** Changes the record with this `id`, or adds a new one. */
    save: (merId: Id, row: Body, id?: Id) =>
      id ? save(merId, { ...row, [idField]: id }) : createCall.run({ merId, row }),
  }
}

export const storeCategories = createMerchantRecords(
  'store_category_id',
  'cate_name',
  '店铺分类',
  getStoreCategories,
  saveStoreCategory,
)
export const specTemplates = createMerchantRecords(
  'template_id',
  'name',
  '规格模板',
  getSpecTemplates,
  saveSpecTemplate,
)
export const freightTemplates = createMerchantRecords(
  'temp_id',
  'name',
  '运费模板',
  getFreightTemplates,
  saveFreightTemplate,
)
