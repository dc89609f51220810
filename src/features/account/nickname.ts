/** Marks of direction and joiners alone leave nothing to read, nor do blanks: that is no name. */
export function normalizeNickname(nickname: unknown) {
  const name = String(nickname ?? '').trim()
  return /[\p{L}\p{N}\p{P}\p{S}]/u.test(name) ? name : ''
}

export function getNicknameValidationError(nickname: unknown, current?: unknown) {
  const wanted = normalizeNickname(nickname)
  if (!wanted) return '昵称不能为空！'
  return wanted === normalizeNickname(current) ? '新昵称不能与当前昵称相同！' : ''
}
