import type { ApplicationForm, MerchantIntention } from '@/api/stores'
import { getPhoneError } from '@/domain/verification/validators'

/** Form values of an application for a shop. */
export interface ApplicationFields {
  mer_name: string
  name: string
  card_id: string
  phone: string
  code: string
  merchant_category_id: number | undefined
  mer_type_id: number | undefined
  images: string[]
  agreed: boolean
}

export const createEmptyFields = (): ApplicationFields => ({
  mer_name: '',
  name: '',
  card_id: '',
  phone: '',
  code: '',
  merchant_category_id: undefined,
  mer_type_id: undefined,
  images: [],
  agreed: false,
})

/** Form values of a rejected application. The SMS code and the consent are needed again. */
export const toApplicationFields = ({
  mer_name,
  name,
  card_id,
  phone,
  merchant_category_id,
  mer_type_id,
  images,
}: MerchantIntention): ApplicationFields => ({
  ...createEmptyFields(),
  mer_name,
  name,
  card_id,
  phone,
  merchant_category_id,
  mer_type_id,
  images,
})

const getApplicationPhoneError = (phone: string) => getPhoneError(phone, '请输入手机号')
const AGREEMENT_ERROR = '请勾选并同意入驻协议'

/** Error texts in the order in which they are shown. */
export const getApplicationErrors = ({
  mer_name,
  name,
  card_id,
  phone,
  code,
  merchant_category_id,
  mer_type_id,
  agreed,
}: ApplicationFields) => ({
  mer_name: mer_name.trim() ? '' : '请输入企业名称',
  name: name.trim() ? '' : '请输入姓名',
  card_id: card_id.trim() ? '' : '请输入身份证号码',
  phone: getApplicationPhoneError(phone),
  code: code.trim() ? '' : '请填写验证码',
  merchant_category_id: merchant_category_id ? '' : '请选择商户分类',
  mer_type_id: mer_type_id ? '' : '请选择店铺类型',
  agreed: agreed ? '' : AGREEMENT_ERROR,
})

/** Errors that prevent an SMS code from being sent. */
export const getSmsCodeErrors = ({ phone, agreed }: ApplicationFields) => ({
  phone: getApplicationPhoneError(phone),
  agreed: agreed ? '' : AGREEMENT_ERROR,
})

/** Whether the button looks enabled. It can be tapped in any case, and then shows what is missing. */
export const isReady = (fields: ApplicationFields) => Object.values(getApplicationErrors(fields)).every(error => !error)

export const toApplication = ({
  agreed: _,
  merchant_category_id,
  mer_type_id,
  ...fields
}: ApplicationFields): ApplicationForm => ({
  ...fields,
  merchant_category_id: merchant_category_id!,
  mer_type_id: mer_type_id!,
})
