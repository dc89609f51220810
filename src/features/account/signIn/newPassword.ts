import { getRegisterPasswordError } from '@/domain/verification/validators'

/** Errors for a new password and its repetition. */
export function getNewPasswordErrors(password: string, repeated: string) {
  const repeatedError = repeated ? '两次输入的密码不一致' : '请再次输入新密码'
  return { password: getRegisterPasswordError(password), repeated: repeated === password ? '' : repeatedError }
}
