import type { Id } from '@/api/parameters'
import { useForm } from '@/screen/useForm'

/** Requests for one kind of template or category: `freightTemplates`, `specTemplates` or `storeCategories`. */
interface MerchantRecords<Row, Body> {
  /** The field with the record's id. */
  idField: keyof Row & string
  list: (merId: Id) => Promise<{ data: Row[] }>
  /** Call it when the form for a new record opens. */
  fetchExistingIds: (merId: Id) => void
  save: (merId: Id, body: Body, id?: Id) => Promise<unknown>
}

interface FormOptions<Row, Body, Fields> {
  query: { mer_id?: string; id?: string }
  fields: Fields
  /** Converts a record to form values. */
  toFields: (row: Row) => Fields
  check: (fields: Fields) => Partial<Record<keyof Fields, string>>
  /** Converts form values to the request's body. */
  toBody: (fields: Fields) => Body
}

/** Form for a merchant's template or category. Creates one, or edits the one with the id from the page's query. */
export function useMerchantRecordForm<Row, Body extends object, Fields extends object>(
  { idField, list, fetchExistingIds, save }: MerchantRecords<Row, Body>,
  { query: { mer_id = '', id }, fields, toFields, check, toBody }: FormOptions<Row, NoInfer<Body>, Fields>,
) {
  if (!id) fetchExistingIds(mer_id)
  return useForm(`${idField}_${mer_id}`, {
    id,
    fields,
    async load() {
      const { data } = await list(mer_id)
      const row = data.find(record => String(record[idField]) === id)
      if (id && !row) throw new Error('内容不存在或已删除')
      return { data, fields: row && toFields(row) } // a new category also needs `data`, to choose its parent
    },
    check,
    send: fields => save(mer_id, toBody(fields), id),
    successText: '保存成功',
    failureText: '保存失败，请重试',
  })
}
