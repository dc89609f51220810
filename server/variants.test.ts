import { expect, test } from 'vitest'
import { findDifferentPaths, isUnsupported, toPattern, variants } from './variants'
import type { Variant } from './variants'
import { collectReplies } from './variants/collectReplies'

// Variants are other forms in which the company's servers send a reply. The app has to read the same from all of them.

type Fields = Record<string, unknown>

/** Returns another value. Records become null. */
function changeValue(value: unknown) {
  if (typeof value === 'number') return value + 1
  if (typeof value === 'string') return `${value}1`
  return value === false ? true : null
}

/**
 * Whether a variant contains a field's value. If it omits or replaces the field, changing the value makes no
 * difference.
 */
function dependsOn({ change }: Variant, data: unknown, path: string[]) {
  const changedReply: Fields = { data: structuredClone(data) }
  const fieldPath = ['data', ...path]
  const name = fieldPath.pop()!
  let record: Fields | undefined = changedReply
  for (const field of fieldPath) record = record?.[field] as Fields | undefined
  const value = record?.[name]
  if (value == null) return false
  record![name] = changeValue(value)
  try {
    return JSON.stringify(change(changedReply.data)) !== JSON.stringify(change(structuredClone(data)))
  } catch {
    return true // the variant can't be made from the changed value, so it depends on it
  }
}

const replies = await collectReplies()
/** Each variant with the first reply that it applies to. Its `call` is a pattern for endpoints. */
const cases = variants.flatMap(variant =>
  replies
    .filter(({ endpoint }) => toPattern(variant.call).test(endpoint))
    .slice(0, 1)
    .map(reply => ({ ...variant, ...reply })),
)

/** Each variant either reads like the original reply, or is in the list of unsupported ones. */
test.each(cases)('$call: $variant', variant => {
  const unreadPaths = findDifferentPaths(variant, variant.endpoint, variant.data)
    .filter(path => dependsOn(variant, variant.data, path))
    .map(path => path.join('.'))
  if (isUnsupported(variant)) expect(unreadPaths).not.toEqual([])
  else expect(unreadPaths).toEqual([])
})
