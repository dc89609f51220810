/** Control characters that reverse the direction of all text after them. Names don't need them. */
const directionControls = /[\u202A-\u202E\u2066-\u2069]/g

/** Text that runs from right to left. */
const rightToLeftText =
  /[\u0590-\u08FF\uFB1D-\uFDFF\uFE70-\uFEFC\u{10800}-\u{10FFF}\u{1E800}-\u{1EFFF}\u200F][\u0590-\u08FF\uFB1D-\uFDFF\uFE70-\uFEFC\u{10800}-\u{10FFF}\u{1E800}-\u{1EFFF}\u200F\s]*/gu

/**
 * Isolates the direction of a name within a line: `${isolateDirection(name)}：6222 0210`. Otherwise, a name could
 * reverse the digits after it. If the name has an element of its own, `<bdi>` does the same.
 */
export const isolateDirection = (text: string) =>
  text.replace(directionControls, '').replace(rightToLeftText, '\u2068$&\u2069')
