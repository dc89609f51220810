/** Marks that turn the direction of all that follows them. Nobody needs them in a name. */
const turns = /[\u202A-\u202E\u2066-\u2069]/g

/** Letters that run from right to left, with what stands between them. */
const backwards = /[\u0590-\u08FF\uFB1D-\uFDFF\uFE70-\uFEFC\u{10800}-\u{10FFF}\u{1E800}-\u{1EFFF}\u200F][\u0590-\u08FF\uFB1D-\uFDFF\uFE70-\uFEFC\u{10800}-\u{10FFF}\u{1E800}-\u{1EFFF}\u200F\s]*/gu

/**
 * For a name, or a text with names in it, that becomes part of a line: `${inLine(name)}：6222 0210`. Otherwise a name could
 * turn the figures behind it around. Where the name has an element of its own, a `<bdi>` does the same.
 */
export const inLine = (text: string) => text.replace(turns, '').replace(backwards, '\u2068$&\u2069')
