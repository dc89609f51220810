/*
 * Compares lists and field names that the app and the local server each define for themselves, so
 * that a change on one side fails here until the other side follows. Some tests compare imported
 * values directly. The others read source files as text and search them for names, which finds
 * fields and settings that no code mentions. Paths such as `src/domain` are relative, so the tests
 * have to run in the project's root folder.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { cardKinds, kinds } from '@/domain/cards/kinds'
import type { CardKind } from '@/domain/cards/kinds'
import { createEmptyFilter } from '@/domain/goods/finder/goodsQuery'
import { paymentMethods } from '@/domain/money/paymentMethods'
import { createEmptyGoods } from '@/features/stores/goods/goodsForm'
import { toGoodsItem } from './goods'
import { paymentMethodNumbers } from './orders'
import { World } from './world'
import { cardKinds as serverKinds } from './world/cardKinds'
import { goodsOf } from './world/goods'
import { seedLayouts } from './world/seed/decoration'

const world = new World()

// The app and the local server each have their own list of card kinds. Both have to match.
test.each(cardKinds as CardKind[])('app and local server describe the card %s alike', kind => {
  // The app's `formFields` decide which labels are compared and in which order. A label that the
  // server has beyond these isn't noticed.
  const { name, messageType, formFields, labels } = kinds[kind]
  const serverKind = serverKinds[kind]
  const appCard = { name, messageType, labels: formFields.map(field => labels[field]) }
  const serverCard = {
    name: serverKind.name,
    messageType: serverKind.messageType,
    labels: formFields.map(field => serverKind.fieldLabels[field]),
  }
  expect(appCard).toEqual(serverCard)
})

test('each kind of card has its own position in the order hall', () => {
  // A set drops duplicates: if two kinds had the same `tabOrder`, it would be smaller than the
  // number of kinds.
  expect(new Set(Object.values(kinds).map(({ hall }) => hall.tabOrder)).size).toBe(Object.keys(kinds).length)
})

test('the app knows all payment methods in payment results', () => {
  // Checks one direction: the app may know more numbers than the server sends. The second argument
  // of `expect` names the method in the failure message.
  for (const [method, number] of Object.entries(paymentMethodNumbers))
    expect(paymentMethods[method as keyof typeof paymentMethods].payTypes, method).toContain(number)
})

test('the app has a component for each block of the seed pages, which uses all of its settings', () => {
  const folder = 'src/domain/decoration'
  // The text of `settings.ts` is added to each block's own source, so a setting that is read there
  // counts as used by every block.
  const sourceByBlock = new Map(
    readdirSync(`${folder}/blocks`).map(file => [
      file.replace('.vue', ''),
      readFileSync(`${folder}/blocks/${file}`, 'utf8') + readFileSync(`${folder}/settings.ts`, 'utf8'),
    ]),
  )
  const blocks = seedLayouts()
    .flatMap(({ value }) => Object.values(value))
    .filter(({ name }) => name !== 'pageFoot') // the tab bar
  // Comparing with an empty list makes a failure show the blocks concerned. This has to come
  // first, because `isUsed` relies on an entry for each block name.
  expect(blocks.filter(({ name }) => !sourceByBlock.has(name))).toEqual([])
  // Blocks read a setting by its name in quotes, such as `settings.links('menuConfig')`. `settings.ts` reads those that
  // all blocks share.
  const isUsed = (block: string, setting: string) => sourceByBlock.get(block)!.includes(`'${setting}'`)
  // `name` and `timestamp` are taken out, as they don't count as settings here. A failure lists
  // entries such as `someBlock: menuConfig`.
  expect(
    blocks.flatMap(({ name, timestamp: _, ...settings }) =>
      Object.keys(settings)
        .filter(setting => !isUsed(name, setting))
        .map(setting => `${name}: ${setting}`),
    ),
  ).toEqual([])
})

/**
 * Skips test files, because a field that only a test mentions would otherwise count as used.
 * `goods.ts` matches, `goods.test.ts` doesn't.
 */
const readSources = (folder: string) =>
  readdirSync(folder, { recursive: true, encoding: 'utf8' })
    .filter(file => /(?<!\.test)\.(ts|vue)$/.test(file))
    .map(file => readFileSync(`${folder}/${file}`, 'utf8'))
    .join('\n')

// The last value is what stands before the field's name in the code of these folders.
test.each([
  ['merchants edit of a product', createEmptyGoods(), ['src/features/stores/pages'], 'fields.'],
  ['users filter products by', createEmptyFilter(), ['src/domain/goods/finder'], 'draft.'],
  [
    'lists contain of a product',
    toGoodsItem(world, [...goodsOf(world).products.values()][0]!),
    ['src/domain', 'src/features'],
    '',
  ],
])('the app uses each field that %s', (_, fields, folders, prefix) => {
  const text = folders.map(readSources).join('\n')
  // With the prefix `draft.`, a field `x` needs the text `draft.x` somewhere in the folders. With
  // the empty prefix, its bare name is enough.
  expect(Object.keys(fields).filter(field => !text.includes(prefix + field))).toEqual([])
})
