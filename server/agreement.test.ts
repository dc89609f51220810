import { readdirSync, readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { cardKinds as kindNames, kinds } from '@/domain/cards/kinds'
import type { CardKind } from '@/domain/cards/kinds'
import { noFilter } from '@/domain/goods/finder/goodsQuery'
import { payWays } from '@/domain/money/payWays'
import { emptyGoods } from '@/features/stores/goods/form'
import { toGoodsItem } from './goods'
import { wayNumbers } from './orders'
import { World } from './world'
import { cardKinds } from './world/cardKinds'
import { goodsOf } from './world/goods'
import { seedLayouts } from './world/seed/decoration'

const world = new World()

/** The app and the local server have separate lists of these, which have to match. */
test.each(kindNames as CardKind[])('both know a card of the kind %s', (kind) => {
  const { name, message, asks, tells } = kinds[kind]
  const there = cardKinds[kind]
  expect({ name, message, labels: asks.map(detail => tells[detail]) }).toEqual({ name: there.name, message: there.message, labels: asks.map(detail => there.tells[detail]) })
})

test('each kind of card has a place of its own in the order hall', () => {
  expect(new Set(Object.values(kinds).map(({ hall }) => hall.place)).size).toBe(Object.keys(kinds).length)
})

test('a result names the way somebody has paid', () => {
  for (const [way, number] of Object.entries(wayNumbers)) expect(payWays[way as keyof typeof payWays].numbers, way).toContain(number)
})

test('the blocks of the pages are drawn, with all that operators set', () => {
  const folder = 'src/domain/decoration'
  const drawn = new Map(readdirSync(`${folder}/blocks`).map(file => [file.replace('.vue', ''), readFileSync(`${folder}/blocks/${file}`, 'utf8') + readFileSync(`${folder}/settings.ts`, 'utf8')]))
  const blocks = seedLayouts().flatMap(({ value }) => Object.values(value)).filter(({ name }) => name !== 'pageFoot') // the tab bar
  expect(blocks.filter(({ name }) => !drawn.has(name))).toEqual([])
  expect(blocks.flatMap(({ name, timestamp: _, ...settings }) => Object.keys(settings).filter(setting => !drawn.get(name)!.includes(`'${setting}'`)).map(setting => `${name}: ${setting}`))).toEqual([])
})

const read = (folder: string) => readdirSync(folder, { recursive: true, encoding: 'utf8' }).filter(file => /(?<!\.test)\.(ts|vue)$/.test(file)).map(file => readFileSync(`${folder}/${file}`, 'utf8')).join('\n')

test.each([
  ['a merchant fills in of a product', emptyGoods(), ['src/features/stores/pages'], 'fields.'],
  ['people narrow a list of products by', noFilter(), ['src/domain/goods/finder'], 'draft.'],
  ['a list says of a product', toGoodsItem(world, [...goodsOf(world).products.values()][0]!), ['src/domain', 'src/features'], ''],
])('there is a place for all that %s', (_, fields, folders, prefix) => {
  const text = folders.map(read).join('\n')
  expect(Object.keys(fields).filter(field => !text.includes(prefix + field))).toEqual([])
})
