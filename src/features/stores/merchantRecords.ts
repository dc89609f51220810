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

interface MerchantRecordOptions<Row, IdField extends keyof Row, NameField extends keyof Row> {
  /** The field with the record's id. Also the storage key of the call, because each kind of record has another one. */
  idField: IdField
  /** The field with the record's name. */
  nameField: NameField
  /** Title of the page that lists the records. Users are told to look there if the outcome is unknown. */
  resultPage: string
  list: (merId: Id) => Promise<{ data: Row[] }>
  /** Changes the record with the id in `row`, or creates one. */
  save: (merId: Id, row: Omit<Row, IdField | 'create_time'> & { [Field in IdField]?: Id }) => Promise<unknown>
}

/** Requests for a merchant's templates or categories, which many products share. */
function createMerchantRecords<Row, IdField extends keyof Row & string, NameField extends keyof Row>({
  idField,
  nameField,
  resultPage,
  list,
  save,
}: MerchantRecordOptions<Row, IdField, NameField>) {
  type Body = Parameters<typeof save>[1]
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

export const storeCategories = createMerchantRecords({
  idField: 'store_category_id',
  nameField: 'cate_name',
  resultPage: '店铺分类',
  list: getStoreCategories,
  save: saveStoreCategory,
})
export const specTemplates = createMerchantRecords({
  idField: 'template_id',
  nameField: 'name',
  resultPage: '规格模板',
  list: getSpecTemplates,
  save: saveSpecTemplate,
})
export const freightTemplates = createMerchantRecords({
  idField: 'temp_id',
  nameField: 'name',
  resultPage: '运费模板',
  list: getFreightTemplates,
  save: saveFreightTemplate,
})
