import type { Attribute, MerchantSku } from '@/api/goodsAdmin'
import { formatYuan, toCents } from '@/domain/money/amount'
import { isMoney } from '@/domain/verification/validators'

// Form fields for the variants of a product. Stored drafts contain them, so they can't be renamed.

// Attributes, such as 容量, and their values

/**
 * Each value is a field of its own, so that added and removed values can be merged: `value ["容量","32G"]`. The field of
 * the attribute itself has an empty value: `value ["容量",""]`.
 */
export interface AttributeFields {
  [name: `value ${string}`]: boolean
}

const VALUE_PREFIX = 'value '
export const isAttributeField = (field: string) => field.startsWith(VALUE_PREFIX)

/**
 * The fields for these attributes. Removed values become `false` instead of missing, so that merging with the server's
 * current data removes them there.
 */
export function toAttributeFields(previousFields: AttributeFields, attributes: readonly Attribute[]): AttributeFields {
  const previousNames = Object.keys(previousFields).filter(isAttributeField)
  const newNames = attributes.flatMap(({ name, values }) =>
    ['', ...values].map(value => VALUE_PREFIX + JSON.stringify([name, value])),
  )
  return Object.fromEntries([...previousNames.map(field => [field, false]), ...newNames.map(field => [field, true])])
}

export function getAttributes(fields: AttributeFields): Attribute[] {
  const attributeValues = Object.entries(fields)
    .filter(([field, isSet]) => isAttributeField(field) && isSet)
    .map(([field]) => JSON.parse(field.slice(VALUE_PREFIX.length)) as [name: string, value: string])
  const names = attributeValues.filter(([, value]) => !value).map(([name]) => name)
  const getValues = (name: string) =>
    attributeValues.filter(([attribute, value]) => attribute === name && value).map(([, value]) => value)
  return names.map(name => ({ name, values: getValues(name) }))
}

/** The attribute values of each variant: all combinations. Without attributes, there is a single empty one. */
export const combineValues = (attributes: readonly Attribute[]) =>
  attributes
    .filter(({ values }) => values.length)
    .reduce<string[][]>(
      (combinations, { values }) => combinations.flatMap(combination => values.map(value => [...combination, value])),
      [[]],
    )

const MAX_COMBINATIONS = 100

export function getAttributeError(attributes: readonly Attribute[]) {
  if (!attributes.length) return '请添加规格'
  const incompleteAttribute = attributes.find(({ values }) => !values.length)
  if (incompleteAttribute) return `请添加“${incompleteAttribute.name}”的规格值`
  return combineValues(attributes).length > MAX_COMBINATIONS ? `规格组合不能超过${MAX_COMBINATIONS}个` : ''
}

// Price and stock of each variant

/**
 * Each price and stock is a field of its own, so that changes to different variants can be merged: `price 白色，32G` is
 * the price of the variant 白色，32G. A product without variants has the fields `price ` and `stock `.
 */
export interface SkuFields {
  [name: `price ${string}` | `stock ${string}`]: string
  /** Number of sold pieces when the stock was read. */
  [name: `sold ${string}`]: number
}

/** Display name of a variant. */
export const getSkuName = (values: readonly string[]) => values.join('，')

export function getSkuFieldNames(values: readonly string[]) {
  const name = getSkuName(values)
  return { price: `price ${name}`, stock: `stock ${name}`, sold: `sold ${name}` } as const
}

/** Name of a price or stock in error texts: “白色”的售价. Undefined for other fields. */
export function getSkuFieldLabel(field: string) {
  const [kind, ...words] = field.split(' ')
  const label = { price: '售价', stock: '库存' }[kind!]
  const skuName = words.join(' ')
  return label && skuName ? `“${skuName}”的${label}` : label
}

/**
 * Prices and stock as form values. Pieces that were sold since `previousFields` were read are added back to the stock,
 * because the server subtracts them when it is saved.
 */
export const toSkuFields = (skus: readonly MerchantSku[], previousFields: SkuFields = {}): SkuFields =>
  Object.assign(
    {},
    ...skus.map(({ values, price, stock, sales }) => {
      const names = getSkuFieldNames(values)
      const sold = previousFields[names.sold] ?? sales
      return {
        [names.price]: price && formatYuan(toCents(price)),
        [names.stock]: String(stock + sales - sold),
        [names.sold]: sold,
      }
    }),
  )

/**
 * Variants with only their changed fields, because the server's other fields may be newer. A new stock is sent with the
 * number of sold pieces that it already takes into account (`sales`).
 */
export const getChangedSkus = (combinations: readonly string[][], fields: SkuFields, savedFields: SkuFields = {}) =>
  combinations
    .map(values => {
      const { price, stock, sold } = getSkuFieldNames(values)
      return {
        values,
        ...(fields[price] !== savedFields[price] && { price: fields[price] }),
        ...(fields[stock] !== savedFields[stock] && { stock: Number(fields[stock]), sales: fields[sold] ?? 0 }),
      }
    })
    .filter(({ price, stock }) => price !== undefined || stock !== undefined)

const isPrice = (typed: string) => isMoney(typed) && toCents(typed) > 0
const isStockCount = (typed: string) => /^\d{1,6}$/.test(typed)

/** Error texts for the price and stock of each variant. */
export function getSkuErrors(
  combinations: readonly string[][],
  fields: SkuFields,
): { [Name in keyof SkuFields]?: string } {
  function getError(field: `price ${string}` | `stock ${string}`, isValid: (typed: string) => boolean) {
    if (!fields[field]) return `请填写${getSkuFieldLabel(field)}`
    return isValid(fields[field]) ? '' : `${getSkuFieldLabel(field)}不正确`
  }
  const errors = combinations.map(getSkuFieldNames).flatMap(({ price, stock }) => [
    [price, getError(price, isPrice)],
    [stock, getError(stock, isStockCount)],
  ])
  return Object.fromEntries(errors)
}
