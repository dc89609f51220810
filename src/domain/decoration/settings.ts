import type { DecorationBlock } from '@/api/decoration'
import { firstNonEmptyText, isRecord } from '@/domain/fields'
import type { Fields } from '@/domain/fields'
import { readNumber } from '@/domain/readNumber'

/** Something that an operator has put into a block: a picture, and texts with where it leads last. */
export interface Entry {
  picture: string
  title: string
  link: string
}

/**
 * Each setting of a block is a small record of its own, which says by its shape what it is: `{ val }`, `{ type }`,
 * `{ tabVal }`, `{ color: [{ item }] }`, `{ url }`, `{ list }`. Any of them may be missing.
 */
export function settingsOf(block: DecorationBlock) {
  const of = (name: string): Fields => isRecord(block[name]) ? block[name] : {}
  const rows = (value: unknown) => Array.isArray(value) ? value.filter(isRecord) : []
  const list = <Row = Fields>(name: string) => rows(of(name).list) as Row[]

  return {
    number: (name: string) => readNumber(of(name).val),
    choice: (name: string, otherwise = 0) => readNumber(of(name).type, otherwise),
    isOn: (name: string, otherwise = false) => of(name).type === undefined ? otherwise : Boolean(Number(of(name).type)),
    /** Whether something is shown; it is, unless the operator has switched it off. */
    shows: (name: string) => of(name).val === undefined || Boolean(Number(of(name).val)),
    style: (name = 'tabConfig') => readNumber(of(name).tabVal),
    color: (name: string) => firstNonEmptyText(rows(of(name).color)[0]?.item),
    picture: (name: string) => firstNonEmptyText(of(name).url),
    text: (name: string) => firstNonEmptyText(of(name).value, of(name).val),
    list,
    entries: (name: string) => list(name).map(readEntry),
  }
}

export type Settings = ReturnType<typeof settingsOf>

/** Newer entries carry their words as a list, older ones as fields. */
export function readEntry(entry: Fields): Entry {
  const info = Array.isArray(entry.info) ? entry.info.filter(isRecord) : []
  return {
    picture: firstNonEmptyText(entry.img, entry.image, entry.pic),
    title: firstNonEmptyText(info[0]?.value, entry.title, entry.name),
    link: firstNonEmptyText(info[1]?.value, entry.link, entry.url),
  }
}
