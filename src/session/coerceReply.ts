import { unknown } from './coerceValue'
import type { Coerce } from './coerceValue'

/**
 * Converts a reply into what its type in `src/api` says, once, before anything reads it: "1" into a number, `null` into
 * an empty list, a second name or a wrapper into the field itself. What has no type, or can't be read, stays as the
 * server writes it.
 *
 * The build generates a coercer for the type of each call (`scripts/replyCoercers.ts`), made of the functions in the
 * two files below. A coercer changes the given value, which has just been parsed. It throws only for a missing field
 * that is marked `@required`.
 */
export const coerceReply = (value: unknown, coerce = unknown) => coerce(value, '')

/** For values that arrive another way than as a reply. The build adds `coerce` from the type. */
export const readAs = <Data>(value: unknown, coerce?: Coerce) => coerceReply(value, coerce) as Data

export * from './coerceRecord'
export * from './coerceValue'
