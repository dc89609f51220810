import * as coercerFunctions from '@/session/coerceReply'
import type { Coerce } from '@/session/coerceReply'
import { compileCoercers } from '../../scripts/replyCoercers'
import * as cards from './cards'
import * as chats from './chats'
import * as groups from './groups'
import * as mall from './mall'
import * as market from './market'
import * as people from './people'

/** Another form of a reply that the company's servers are known to send. */
export interface Variant {
  /** The URL path, with * for each id. For frames, "frame" and the type. */
  call: string
  /** What differs. */
  variant: string
  change: (reply: unknown) => unknown
}

type JsonObject = Record<string, unknown>

const families = [cards, chats, groups, mall, market, people]
/** The families write `frame: 'chat'` for `call: 'frame chat'`. */
export const variants = (families.flatMap(family => family.default) as (Variant & { frame?: string })[]).map(
  ({ frame, ...variant }) => (frame === undefined ? variant : { ...variant, call: `frame ${frame}` }),
)

/**
 * Variants that the coercers can't read, by `call` and `variant`. The text says what reads them instead, or why nothing
 * can.
 */
const unsupported: Record<string, Record<string, string>>[] = families.map(family => family.unsupported)
export const isUnsupported = ({ call, variant }: Variant) => unsupported.some(family => variant in (family[call] ?? {}))

export const isRecord = (value: unknown): value is JsonObject =>
  typeof value === 'object' && value !== null && !Array.isArray(value)
/**
 * Matches endpoints such as `get user/info`. `call` belongs to a variant or a coercer. Its method may be missing, and
 * its query is ignored.
 */
export const toPattern = (call: string) =>
  new RegExp(`^(get |post )?${call.replace(/\?.*/, '').replaceAll('*', '[^/]+')}$`)

const toPlainValue = (value: unknown) => (typeof value === 'number' ? String(value) : value)

/**
 * The app's coercers, changed for comparisons: they keep only fields that the type contains. `unknown` is also the
 * coercer of fields that allow both numbers and strings: for these, 1 and "1" count as equal.
 */
const coercers = Object.entries(
  compileCoercers({
    ...coercerFunctions,
    unknown: toPlainValue,
    // Its own default is the unchanged `unknown`.
    list: (coerceRow: Coerce = toPlainValue) => coercerFunctions.list(coerceRow),
    record(description: string, nested?: Coerce[], coerceOther?: Coerce): Coerce {
      const coerce = coercerFunctions.record(description, nested, coerceOther)
      // `description` lists the fields, separated by "|", each with its aliases. An asterisk after the name marks the
      // type `unknown`.
      const fields = [...description.matchAll(/(?:^|\|)(\w+)(\*?)/g)].map(([, field, isUnknown]) => ({
        field: field!,
        isUnknown,
      }))
      const coerceKnownFields = (value: unknown, name: string) => {
        const coerced = coerce(value, name)
        // With `coerceOther`, the type allows fields of any name.
        if (!isRecord(coerced) || coerceOther) return coerced
        return Object.fromEntries(
          fields.map(({ field, isUnknown }) => [field, isUnknown ? toPlainValue(coerced[field]) : coerced[field]]),
        )
      }
      // Lists find their records with `recognizes`.
      return Object.assign(coerceKnownFields, { recognizes: coerce.recognizes })
    },
  }),
).map(([call, coerce]) => ({ pattern: toPattern(call), coerce }))

/** Paths of different values. Null, undefined and an empty string count as equal. */
function findDifferences(one: unknown, other: unknown, path: string[] = []): string[][] {
  const isPair = Array.isArray(one)
    ? Array.isArray(other) && other.length === one.length
    : isRecord(one) && isRecord(other)
  if (isPair)
    return Object.entries(one as JsonObject).flatMap(([name, value]) =>
      findDifferences(value, (other as JsonObject)[name], [...path, name]),
    )
  return (one ?? '') === (other ?? '') ? [] : [path]
}

/** What the app reads from a reply. `endpoint` has the method and path, or `frame` and its type. */
export const readReply = (endpoint: string, reply: unknown) =>
  coercerFunctions.coerceReply(structuredClone(reply), coercers.find(({ pattern }) => pattern.test(endpoint))?.coerce)

/** Fields that the app reads differently in this variant of the reply. */
export function findDifferentPaths({ change }: Variant, endpoint: string, reply: unknown) {
  return findDifferences(readReply(endpoint, reply), readReply(endpoint, change(structuredClone(reply)) ?? null))
}

/** Number of replies so far. Each reply gets another variant than the one before. */
let replyCount = 0

/** Returns the reply in the next variant that the app reads the same way. Without one, the reply stays as it is. */
export function applyNextVariant(endpoint: string, reply: unknown): unknown {
  const matchingVariants = variants.filter(({ call }) => toPattern(call).test(endpoint))
  replyCount += 1
  for (const [index] of matchingVariants.entries()) {
    const candidate = matchingVariants[(replyCount + index) % matchingVariants.length]!
    try {
      if (!findDifferentPaths(candidate, endpoint, reply).length)
        return candidate.change(structuredClone(reply)) ?? null
    } catch {
      /* this variant needs a field that the reply doesn't have */
    }
  }
  return reply
}
