/** Opens a URL outside the app. Returns `false` if its scheme isn't allowed. */
export function openExternal(url: string) {
  if (!/^(https?|mailto|market|itms-apps|alipays?):/i.test(url)) return false
  const link = document.createElement('a')
  link.href = url
  link.target = '_blank'
  link.rel = 'noopener noreferrer'
  link.click()
  return true
}
