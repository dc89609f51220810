const MAX_LENGTH = 110
const FOLDED_LENGTH = 90

/** The beginning of a long text, undefined for a short one. Doesn't cut emoji in half. */
export const foldText = (text: string) =>
  text.length > MAX_LENGTH ? `${text.slice(0, FOLDED_LENGTH).replace(/[\uD800-\uDBFF]$/, '')}...` : undefined
