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
  /** The address, with a * for each id; for what the server sends by itself, "frame" and the type of the frame. */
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
/** Also matches an address with its method in front. */
export const patternOf = (address: string) => new RegExp(`^(get |post )?${address.replace(/\?.*/, '').replaceAll('*', '[^/]+')}$`)

const plain = (value: unknown) => typeof value === 'number' ? String(value) : value

/** Keeps only the fields that a type names. Where it allows numbers and texts, 1 and "1" are the same. */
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

/** The paths at which two values differ; nothing and an empty text are the same. */
function findDifferences(one: unknown, other: unknown, path: string[] = []): string[][] {
  const isPair = Array.isArray(one) ? Array.isArray(other) && other.length === one.length : isRecord(one) && isRecord(other)
  if (isPair) return Object.entries(one as Fields).flatMap(([name, value]) => findDifferences(value, (other as Fields)[name], [...path, name]))
  return (one ?? '') === (other ?? '') ? [] : [path]
}

/** What the app reads differently when the server writes this reply as the variant does. */
export function compareForms({ change }: Variant, address: string, reply: unknown) {
  const coerce = coercers.find(coercer => coercer.address.test(address))?.coerce
  const changed = change(structuredClone(reply)) ?? null
  return findDifferences(functions.coerceReply(structuredClone(reply), coerce), functions.coerceReply(structuredClone(changed), coerce))
}

let turn = 0

/** The same reply in the next known form that leaves nothing out. */
export function writeInAnotherForm(address: string, reply: unknown): unknown {
  const forms = variants.filter(({ call }) => patternOf(call).test(address))
  turn += 1
  for (const [index] of forms.entries()) {
    const form = forms[(turn + index) % forms.length]!
    try {
      if (!compareForms(form, address, reply).length) return form.change(structuredClone(reply)) ?? null
    } catch { /* it needs a field that this reply lacks */ }
  }
  return reply
}
