const LONG = 110
const SHOWN = 90

/** The beginning of a long text, undefined for a short one. Doesn't cut emoji in half. */
export const foldText = (text: string) => text.length > LONG ? `${text.slice(0, SHOWN).replace(/[\uD800-\uDBFF]$/, '')}...` : undefined
