import type { EventRegistration, RentalRequest } from '@/api/forms'
import { getPhoneError } from '@/domain/verification/validators'

const getContactPhoneError = (phone: string) => getPhoneError(phone, '请填写联系方式')

/**
 * Only the first error is shown, so the order matters: the position is checked before the company, although it stands
 * below it in the form.
 */
export const getRegistrationErrors = ({ username, sex, phone, position, company, industry }: EventRegistration) => ({
  username: username ? '' : '请输入姓名',
  sex: sex ? '' : '请选择性别',
  phone: getContactPhoneError(phone),
  position: position ? '' : '请输入职位',
  company: company ? '' : '请输入公司名称',
  industry: industry ? '' : '请输入行业',
})

export const getRentalRequestErrors = ({ real_name, phone, company }: RentalRequest) => ({
  real_name: real_name ? '' : '请输入姓名',
  phone: getContactPhoneError(phone),
  company: company ? '' : '请输入公司名称',
})
