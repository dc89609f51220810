import * as functions from '@/session/coerceReply'
import type { Coerce } from '@/session/coerceReply'
import { compileCoercers } from '../../scripts/replyCoercers'
import * as cards from './cards'
import * as chats from './chats'
import * as groups from './groups'
import * as mall from './mall'
import * as market from './market'
import * as people from './people'

export interface Variant {
  /** The URL path, with * for each id. For frames, "frame" and the type. */
  call: string
  variant: string
  change: (reply: unknown) => unknown
}

type Fields = Record<string, unknown>

const families = [cards, chats, groups, mall, market, people]
export const variants = (families.flatMap(family => family.default) as (Variant & { frame?: string })[])
  .map(({ frame, ...variant }) => frame === undefined ? variant : { ...variant, call: `frame ${frame}` })

const unsupported: Record<string, Record<string, string>>[] = families.map(family => family.unsupported)
export const isUnsupported = ({ call, variant }: Variant) => unsupported.some(family => variant in (family[call] ?? {}))

export const isRecord = (value: unknown): value is Fields => typeof value === 'object' && value !== null && !Array.isArray(value)
/** The method may precede the path. */
export const patternOf = (address: string) => new RegExp(`^(get |post )?${address.replace(/\?.*/, '').replaceAll('*', '[^/]+')}$`)

const plain = (value: unknown) => typeof value === 'number' ? String(value) : value

/** Keeps only fields that the type contains. If a field allows numbers and texts, 1 and "1" count as equal. */
const coercers = Object.entries(compileCoercers({
  ...functions,
  unknown: plain,
  list: (coerceRow: Coerce = plain) => functions.list(coerceRow),
  record(description: string, nested?: Coerce[], others?: Coerce): Coerce {
    const coerce = functions.record(description, nested, others)
    const fields = [...description.matchAll(/(?:^|\|)(\w+)(\*?)/g)].map(([, field, isUnknown]) => ({ field: field!, isUnknown }))
    return Object.assign((value: unknown, name: string) => {
      const made = coerce(value, name)
      return isRecord(made) && !others ? Object.fromEntries(fields.map(({ field, isUnknown }) => [field, isUnknown ? plain(made[field]) : made[field]])) : made
    }, { knows: coerce.knows })
  },
})).map(([address, coerce]) => ({ address: patternOf(address), coerce }))

/** Paths of different values. Null, undefined and an empty text count as equal. */
function findDifferences(one: unknown, other: unknown, path: string[] = []): string[][] {
  const isPair = Array.isArray(one) ? Array.isArray(other) && other.length === one.length : isRecord(one) && isRecord(other)
  if (isPair) return Object.entries(one as Fields).flatMap(([name, value]) => findDifferences(value, (other as Fields)[name], [...path, name]))
  return (one ?? '') === (other ?? '') ? [] : [path]
}

/** Fields that the app reads differently if the response has this form. */
export function compareForms({ change }: Variant, address: string, reply: unknown) {
  const coerce = coercers.find(coercer => coercer.address.test(address))?.coerce
  const changed = change(structuredClone(reply)) ?? null
  return findDifferences(functions.coerceReply(structuredClone(reply), coerce), functions.coerceReply(structuredClone(changed), coerce))
}

let turn = 0

/** Writes a response in its next supported variant. */
export function writeInAnotherForm(address: string, reply: unknown): unknown {
  const forms = variants.filter(({ call }) => patternOf(call).test(address))
  turn += 1
  for (const [index] of forms.entries()) {
    const form = forms[(turn + index) % forms.length]!
    try {
      if (!compareForms(form, address, reply).length) return form.change(structuredClone(reply)) ?? null
    } catch { /* this variant needs a field that the response doesn't have */ }
  }
  return reply
}
