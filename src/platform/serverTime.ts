/** By how much the server's clock is ahead of the phone's, in ms. Until it is known, the phone's may be some minutes fast. */
let lead = -5 * 60_000

/** Every answer tells the time in its header, in whole seconds. */
export function hearTime(date: string | null) {
  const time = Date.parse(date ?? '')
  if (time) lead = time - Date.now()
}

/** The second that it is on the server, or a little before: in ms, to compare with the times of its records. */
export const getServerTime = () => Math.floor((Date.now() + lead) / 1000) * 1000
