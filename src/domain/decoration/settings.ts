import type { DecorationBlock } from '@/api/decoration'
import type { MallGoodsItem } from '@/api/goods'
import { firstNonEmptyText, isRecord } from '@/domain/fields'
import type { Fields } from '@/domain/fields'
import { toRows } from '@/session/coerceReply'
import { getGoodsId } from '../goods/goods'
import { toNumber } from '../market/numbers'

/** Props of every block. */
export interface BlockProps {
  dataConfig: DecorationBlock
  /** Id of the store, on a store page. */
  merId?: string
}

/** A link with a picture, a title, or both. */
export interface BlockLink {
  picture: string
  title: string
  link: string
}

function readRows(value: unknown) {
  const rows = toRows(value)
  return Array.isArray(rows) ? rows.filter(isRecord) : []
}

/**
 * Reads a block's settings. Each setting is a record whose form depends on its type: `{ val }`, `{ value }`,
 * `{ type }`, `{ tabVal }`, `{ color: [{ item }] }`, `{ url }` or `{ list }`. Any of them may be missing.
 */
export function readSettings(block: DecorationBlock) {
  const getSetting = (name: string): Fields => (isRecord(block[name]) ? block[name] : {})
  const rows = (name: string, part = 'list') => readRows(getSetting(name)[part])

  return {
    has: (name: string) => isRecord(block[name]),
    number: (name: string) => toNumber(getSetting(name).val) ?? 0,
    /** Index of the selected option. */
    choice: (name: string, fallback = 0) => toNumber(getSetting(name).type) ?? fallback,
    isOn: (name: string, fallback = false) =>
      getSetting(name).type === undefined ? fallback : Boolean(Number(getSetting(name).type)),
    /** Whether a part of the block is visible: yes, unless the operator has hidden it. */
    shows: (name: string) => getSetting(name).val === undefined || Boolean(Number(getSetting(name).val)),
    /** Number of the selected arrangement. Each block describes its own ones. */
    arrangement: () => toNumber(getSetting('tabConfig').tabVal) ?? 0,
    color: (name: string) => firstNonEmptyText(rows(name, 'color')[0]?.item),
    picture: (name: string) => firstNonEmptyText(getSetting(name).url),
    text: (name: string) => firstNonEmptyText(getSetting(name).value, getSetting(name).val),
    rows,
    products: (name: string) => readProducts(rows(name)),
    links: (name: string) =>
      rows(name)
        .map(readBlockLink)
        .filter(({ picture, title }) => picture || title),
    pictures: (name: string, part?: string) =>
      rows(name, part)
        .map(readBlockLink)
        .filter(({ picture }) => picture),
  }
}

type Settings = ReturnType<typeof readSettings>

/** Operators set lengths in pixels of a screen that is 375 wide. The app's screens are 7.5 rem wide. */
export const toRem = (length: number) => `${length / 50}rem`

function getBorderRadius(settings: Settings) {
  if (!settings.has('bgStyle')) return undefined
  return settings.isOn('bgStyle') ? 'var(--r-l)' : '0'
}

/**
 * Margins, background and corners of a block, for `style`. Without a setting, the block's own CSS applies. `mbConfig`
 * is the margin above, `prConfig` the one at the sides, and `bgStyle` says whether the corners are round.
 */
export function getBoxStyle(settings: Settings, colorSetting = 'bgColor') {
  return {
    marginTop: settings.has('mbConfig') ? toRem(settings.number('mbConfig')) : undefined,
    marginInline: settings.has('prConfig') ? toRem(settings.number('prConfig')) : undefined,
    borderRadius: getBorderRadius(settings),
    background: settings.color(colorSetting) || undefined,
  }
}

/**
 * Older pictures have http URLs, which a secure page can't load. An https URL stays, even if its query contains an http
 * URL.
 */
export const toHttps = (url: string) => (url.includes('https://') ? url : url.replace('http://', 'https://'))

/** Removes duplicates, and the empty rows of deleted products, which have no id. */
function readProducts(rows: Fields[]) {
  const productsById = new Map((rows as unknown as MallGoodsItem[]).map(item => [getGoodsId(item), item]))
  productsById.delete(undefined)
  return [...productsById.values()]
}

/** Newer entries have title and link in the list `info`, older ones in fields. */
export function readBlockLink(entry: Fields): BlockLink {
  const info = readRows(entry.info)
  return {
    picture: toHttps(firstNonEmptyText(entry.img, entry.image, entry.pic)),
    title: firstNonEmptyText(info[0]?.value, entry.title, entry.name),
    link: firstNonEmptyText(info[1]?.value, entry.link, entry.url),
  }
}
