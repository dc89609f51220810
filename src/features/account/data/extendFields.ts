import type { ExtendField } from '@/api/profile'
import { isPhoneNumber, isEmailAvailable } from '@/domain/verification/validators'

/** Attributes of the text inputs, by the question's type. */
export const inputAttributes: Record<string, object> = {
  input: {},
  address: { autocomplete: 'street-address' },
  int: { inputmode: 'numeric' },
  email: { inputmode: 'email', autocomplete: 'email' },
  phone: { inputmode: 'tel', autocomplete: 'tel' },
  id_card: { autocapitalize: 'characters' },
}

/** A newer server may have types that this app doesn't know. */
const hasInput = (type: string) => type in inputAttributes || type === 'date' || type === 'radio'

/** By the type of a question that operators have added to the profile. Other types accept any text. */
const validators: Record<string, (text: string) => boolean> = {
  int: text => /^\d+$/.test(text),
  email: isEmailAvailable,
  phone: isPhoneNumber,
  id_card: text => /^\d{17}[\dX]$/i.test(text),
}

/** Error text for the user's answer to such a question. Empty if it is valid, or if the question has no input. */
export function getAnswerError({ title, type, is_require, value }: ExtendField) {
  const text = value.trim()
  if (!text) return is_require && hasInput(type) ? `请填写${title}` : ''
  return validators[type]?.(text) === false ? `请填写正确的${title}` : ''
}
