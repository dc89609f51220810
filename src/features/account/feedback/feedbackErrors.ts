import { isPhoneNumber, isEmailAvailable } from '@/domain/verification/validators'

interface FeedbackFields {
  content: string
  name: string
  /** A phone number or an e-mail address. */
  phone: string
}

export const getFeedbackErrors = ({ content, name, phone }: FeedbackFields) => ({
  content: content.trim() ? '' : '请输入反馈内容',
  name: name.trim() ? '' : '请填写您的姓名',
  phone: getContactError(phone.replace(/\s/g, '')),
})

function getContactError(contact: string) {
  if (!contact) return '请填写您的电话或邮箱'
  return isPhoneNumber(contact) || isEmailAvailable(contact) ? '' : '请填写正确的电话或邮箱'
}
