const LONG = 110
const SHOWN = 90

/** The beginning of a long text; nothing for one that can stand as it is. An emoji isn't cut in half. */
export const foldText = (text: string) => text.length > LONG ? `${text.slice(0, SHOWN).replace(/[\uD800-\uDBFF]$/, '')}...` : undefined
