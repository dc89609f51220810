import { normalizeNickname } from '../nickname'

/**
 * Error message for the first missing field. `avatar` is the one chosen in the form. The user's current one doesn't
 * count.
 */
export function getProfileValidationError({ avatar, nickname }: { avatar: string; nickname: string }) {
  if (!avatar) return '请选择头像'
  return normalizeNickname(nickname) ? '' : '请输入昵称'
}
