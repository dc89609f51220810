import type { TradeForm, TradeListing } from '@/api/trade'
import { qualityNames, situationNames } from '@/domain/trade/listing'
import type { TradeKind } from '@/domain/trade/tradeKinds'
import { getPhoneError } from '@/domain/verification/validators'
import { expandTypedNumber, isMistypedNumber, normalizeDigits, parseTypedNumber } from '@/platform/typedNumber'
import type { Option } from '@/ui/option'
import { getExpiryDate } from './expiry'
import type { Expiry } from './expiry'

/** Texts and limits that differ between goods and wishes. Prompts are placeholders, and errors for empty fields. */
export const formTexts = {
  goods: {
    editTitle: '编辑商品',
    titlePrompt: '请填写商品标题',
    descPrompt: '请填写商品描述',
    maxDescLength: 3000,
    picturesTitle: '商品图片上传',
    infoTitle: '商品信息',
    categoryLabel: '商品分类',
    provincePrompt: '请选择省份',
    priceTitle: '价格/联系方式',
    priceLabel: '商品价格',
    phonePrompt: '请填写电话',
  },
  wish: {
    editTitle: '编辑需求',
    titlePrompt: '请填写求购商品标题',
    descPrompt: '请填写求购商品描述',
    maxDescLength: 2000,
    picturesTitle: '求购商品图片上传',
    infoTitle: '求购商品信息',
    categoryLabel: '产品分类',
    provincePrompt: '请选择所在城市',
    priceTitle: '预算/联系方式',
    priceLabel: '求购预算',
    phonePrompt: '请填写联系方式',
  },
} as const satisfies Record<TradeKind, object>

const createOptions = (names: Record<string, string>) =>
  Object.entries(names).map(([value, label]) => ({ value: Number(value), label }))
export const qualityOptions = createOptions(qualityNames)
export const situationOptions = createOptions(situationNames)

export interface ListingFields {
  title: string
  desc: string
  pictures: string[]
  /** Top category and subcategory. */
  category: Option[]
  /** Province and city. */
  place: Option[]
  quality: number | undefined
  situation: number | undefined
  expiry: Expiry
  /** The chosen expiry day. */
  date: string
  price: string
  phone: string
}

export const createEmptyFields = (): ListingFields => ({
  title: '',
  desc: '',
  pictures: [],
  category: [],
  place: [],
  quality: undefined,
  situation: undefined,
  expiry: 'normal',
  date: '',
  price: '',
  phone: '',
})

/** The form's fields for a saved listing. Category and place are passed in, because they need the server's lists. */
export const readFields = (
  { title, desc, all_imgs, no_img, quality, situation, is_urgent, validity_time, price, phone }: TradeListing,
  category: Option[],
  place: Option[],
): ListingFields => ({
  title,
  desc,
  pictures: no_img === 1 ? [] : all_imgs.filter(Boolean), // 1: saved without pictures, whatever `all_imgs` contains
  category,
  place,
  quality: quality || undefined, // empty for wishes and rentals
  situation: situation || undefined,
  expiry: is_urgent === 1 ? 'urgent' : 'custom', // the server only knows the last day, not whether the user chose it
  date: validity_time,
  price: String(price),
  phone,
})

const RENTAL_CATEGORY_ID = 44

/** Rentals and wishes have no condition. */
export const hasCondition = (kind: TradeKind, { category }: Pick<ListingFields, 'category'>) =>
  kind === 'goods' && category[0]?.value !== RENTAL_CATEGORY_ID

/** A price may also be 0, or a text such as 面议. */
function getPriceError(price: string) {
  if ((parseTypedNumber(price) ?? 0) < 0) return '请输入大于0的数值' // 0 is allowed all the same
  return isMistypedNumber(price) ? '请填写正确的价格' : ''
}

/** Error messages by field, in the order of the form. */
export function getListingErrors(kind: TradeKind, fields: ListingFields): Partial<Record<keyof ListingFields, string>> {
  const texts = formTexts[kind]
  const errorUnless = (isValid: unknown, error: string) => (isValid ? '' : error)
  const needsCondition = hasCondition(kind, fields)
  return {
    title: errorUnless(fields.title.trim(), texts.titlePrompt),
    desc: errorUnless(fields.desc.trim(), texts.descPrompt),
    category: errorUnless(fields.category.length > 1, `请选择${texts.categoryLabel}`),
    place: errorUnless(fields.place[0], texts.provincePrompt) || errorUnless(fields.place[1], '请选择城市'),
    quality: errorUnless(!needsCondition || fields.quality, '请选择商品成色'),
    situation: errorUnless(!needsCondition || fields.situation, '请选择功能状态'),
    price: errorUnless(kind === 'wish' || fields.price.trim(), '请填写商品价格') || getPriceError(fields.price),
    phone: getPhoneError(fields.phone, texts.phonePrompt),
  }
}

/** 23500/台 keeps its unit: without it, it would be the price of all. */
const normalizePrice = (price: string) => (/[/／]/.test(price) ? normalizeDigits(price) : expandTypedNumber(price))

interface RequestOptions {
  /** Empty for a new listing. */
  id: string
  /** Whether there ever were pictures, on the server or in the form. */
  hadPictures?: boolean
  today?: Date
}

/** The request that saves the listing. */
export function buildListingRequest(
  kind: TradeKind,
  fields: ListingFields,
  { id, hadPictures = false, today }: RequestOptions,
): TradeForm {
  const { title, desc, phone, price, pictures, quality, situation, expiry } = fields
  const [, subcategory] = fields.category
  const [province, city] = fields.place
  // If all pictures were removed, the server expects an empty URL. If there never were any, it expects none.
  const pictureUrls = !pictures.length && hadPictures ? [''] : pictures
  const condition = hasCondition(kind, fields) ? { quality, situation } : ({ quality: '', situation: '' } as const)
  return {
    id,
    title,
    desc,
    phone,
    price: normalizePrice(price),
    main_img: pictureUrls[0],
    all_imgs: pictureUrls,
    category_id: Number(subcategory?.value),
    ...(kind === 'goods' && condition),
    province: province?.label ?? '',
    city: city?.label ?? '',
    validity_time: getExpiryDate(kind, fields, today),
    is_urgent: expiry === 'urgent' ? 1 : 0,
  }
}
