import type { DecorationBlock } from '@/api/decoration'
import type { MallGoodsItem } from '@/api/goods'
import { firstNonEmptyText, isRecord } from '@/domain/fields'
import type { Fields } from '@/domain/fields'
import { readNumber } from '@/domain/readNumber'
import { goodsId } from '../goods/goods'

/** Props of every block. */
export interface BlockProps {
  dataConfig: DecorationBlock
  /** Id of the store, on a store page. */
  merId?: string
}

/** A linked picture with its title. */
export interface Entry {
  picture: string
  title: string
  link: string
}

/**
 * Reads a block's settings. Each setting is a record whose form depends on its type: `{ val }`, `{ type }`, `{ tabVal
 * }`, `{ color: [{ item }] }`, `{ url }` or `{ list }`. Any of them may be missing.
 */
export function settingsOf(block: DecorationBlock) {
  const settingOf = (name: string): Fields => isRecord(block[name]) ? block[name] : {}
  const toRows = (value: unknown) => Array.isArray(value) ? value.filter(isRecord) : []
  const rows = (name: string, part = 'list') => toRows(settingOf(name)[part])

  return {
    has: (name: string) => isRecord(block[name]),
    number: (name: string) => readNumber(settingOf(name).val),
    choice: (name: string, fallback = 0) => readNumber(settingOf(name).type, fallback),
    isOn: (name: string, fallback = false) => settingOf(name).type === undefined ? fallback : Boolean(Number(settingOf(name).type)),
    /** True unless the operator has switched it off. */
    shows: (name: string) => settingOf(name).val === undefined || Boolean(Number(settingOf(name).val)),
    style: (name = 'tabConfig') => readNumber(settingOf(name).tabVal),
    color: (name: string) => firstNonEmptyText(rows(name, 'color')[0]?.item),
    picture: (name: string) => firstNonEmptyText(settingOf(name).url),
    text: (name: string) => firstNonEmptyText(settingOf(name).value, settingOf(name).val),
    rows,
    products: (name: string) => readProducts(rows(name)),
    entries: (name: string) => rows(name).map(readEntry).filter(({ picture, title }) => picture || title),
    pictures: (name: string, part?: string) => rows(name, part).map(readEntry).filter(({ picture }) => picture),
  }
}

type Settings = ReturnType<typeof settingsOf>

const units = (length: number) => `${length * 2 / 100}rem`

function cornersOf(settings: Settings) {
  if (!settings.has('bgStyle')) return undefined
  return settings.isOn('bgStyle') ? 'var(--r-l)' : '0'
}

/** Margins, background and corners of a block, for `style`. The block decides what isn't set. */
export function boxOf(settings: Settings, { color = 'bgColor' } = {}) {
  return {
    marginTop: settings.has('mbConfig') ? units(settings.number('mbConfig')) : undefined,
    marginInline: settings.has('prConfig') ? units(settings.number('prConfig')) : undefined,
    borderRadius: cornersOf(settings),
    background: settings.color(color) || undefined,
  }
}

/** Older pictures have http addresses, which a secure page can't load. */
export const secured = (address: string) => address.includes('https://') ? address : address.replace('http://', 'https://')

/** Removes duplicates, and the empty rows of deleted products. */
function readProducts(chosen: Fields[]) {
  const products = new Map((chosen as unknown as MallGoodsItem[]).map(item => [goodsId(item), item]))
  products.delete(undefined)
  return [...products.values()]
}

/** Newer entries have their texts in a list, older ones in fields. */
export function readEntry(entry: Fields): Entry {
  const info = Array.isArray(entry.info) ? entry.info.filter(isRecord) : []
  return {
    picture: secured(firstNonEmptyText(entry.img, entry.image, entry.pic)),
    title: firstNonEmptyText(info[0]?.value, entry.title, entry.name),
    link: firstNonEmptyText(info[1]?.value, entry.link, entry.url),
  }
}
