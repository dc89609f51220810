import { isBlank } from '@/ui/isBlank'

/** Removes spaces at both ends. A name of invisible characters counts as empty. */
export function normalizeNickname(nickname: unknown) {
  const name = String(nickname ?? '').trim()
  return isBlank(name) ? '' : name
}

export function getNicknameValidationError(nickname: unknown, current?: unknown) {
  const newName = normalizeNickname(nickname)
  if (!newName) return '昵称不能为空！'
  return newName === normalizeNickname(current) ? '新昵称不能与当前昵称相同！' : ''
}
