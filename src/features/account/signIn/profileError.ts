import { normalizeNickname } from '../nickname'

/** Error message for the first missing field. An avatar from an earlier login doesn't count as chosen. */
export function getProfileValidationError({ avatar, nickname }: { avatar: string, nickname: string }) {
  if (!avatar) return '请选择头像'
  return normalizeNickname(nickname) ? '' : '请输入昵称'
}
