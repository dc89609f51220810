/** ５００。５ is 500.5, and 1,000 is 1000. What is no figure stays as it was typed: whoever asks for one says that it is wrong. */
export const plainFigure = (typed: string) => typed
  .replace(/[０-９]/g, digit => String.fromCharCode(digit.charCodeAt(0) - 0xFEE0))
  .replace(/(?<=\d)[。．](?=\d)/g, '.')
  .replace(/(?<=\d)[,，](?=\d{3}(?!\d))/g, '')

/**
 * For what is counted: letters don't come in, and nothing follows a point. The point itself stays: without it the next
 * digit would make 125 of 12.5.
 */
export function wholeFigure(typed: string) {
  const [before = '', ...after] = plainFigure(typed).split(/[.。．]/)
  return before.replace(/\D/g, '') + (after.length ? '.' : '')
}
