import { normalizeNickname } from '../nickname'

/** What is still missing, in the order of the page. A picture from an earlier login doesn't count as chosen. */
export function getProfileValidationError({ avatar, nickname }: { avatar: string, nickname: string }) {
  if (!avatar) return '请选择头像'
  return normalizeNickname(nickname) ? '' : '请输入昵称'
}
