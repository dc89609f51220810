import { isBlank } from '@/ui/isBlank'

export function normalizeNickname(nickname: unknown) {
  const name = String(nickname ?? '').trim()
  return isBlank(name) ? '' : name
}

export function getNicknameValidationError(nickname: unknown, current?: unknown) {
  const wanted = normalizeNickname(nickname)
  if (!wanted) return '昵称不能为空！'
  return wanted === normalizeNickname(current) ? '新昵称不能与当前昵称相同！' : ''
}
