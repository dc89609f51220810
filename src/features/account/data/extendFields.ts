import type { ExtendField } from '@/api/profile'
import { isPhoneNumber, isEmailAvailable } from '@/domain/verification/validators'

/** By the type of a question that operators have added to the profile. Other types accept any text. */
const validators: Record<string, (text: string) => boolean> = {
  int: text => /^\d+$/.test(text),
  email: isEmailAvailable,
  phone: isPhoneNumber,
  id_card: text => /^\d{17}[\dX]$/i.test(text),
}

/** Error text for the user's answer to such a question. Empty if it is valid. */
export function getAnswerError({ title, type, is_require, value }: ExtendField) {
  const text = value.trim()
  if (!text) return is_require ? `请填写${title}` : ''
  return validators[type]?.(text) === false ? `请填写正确的${title}` : ''
}
