import { expect, test } from 'vitest'
import { getDetailRows, getFacts, readCard } from '../card'
import { findCategoryPicture } from './categoryPicture'
import { layOutCover } from './cover'
import { readSnapshot, writeSnapshot } from './snapshot'

const fields = {
  card_type: 'product',
  card_id: 5,
  entry_id: 6,
  entry_status: 'active',
  card_status: 'active',
  user_id: 7,
  publisher: { nickname: '何以川', remark_name: '欠款老何' }, // the remark is private to the sharer
  category_p_name: 'GPU服务器',
  category_name: 'RTX 4090',
  description: '箱说全😀<b>',
  quantity: '40张',
  price: '17200',
  tax_type: '含税',
  invoice_type: '专票',
  delivery_type: '现货',
  condition_type: '拆新',
  source_place: '深圳',
  service_flags: ['质保'],
  valid_days: 7,
}
/** The message type of a product. A `card_type` takes priority over it. */
const PRODUCT_MESSAGE = 25
const createCard = (changes: object = {}) =>
  readCard({ msn_type: PRODUCT_MESSAGE, group_id: 1, log_id: 2, msn: { ...fields, ...changes } })

/** The card as those who open its link see it. */
const readLinkedCard = (card: ReturnType<typeof createCard>) => readCard(readSnapshot(writeSnapshot(card))!)

test("a link contains the card's status and content, but not the sharer's private remark", () => {
  const card = createCard()
  expect(writeSnapshot(card)).toMatch(/^[\w-]+$/) // no character that has a meaning in URLs
  const linkedCard = readLinkedCard(card)
  expect(linkedCard).toMatchObject({ kind: 'product', status: 'open', publisher: { id: 7, name: '何以川' } })
  expect(getFacts(linkedCard)).toEqual(getFacts(card))
  expect(getDetailRows(linkedCard).map(({ label }) => label)).toEqual(getDetailRows(card).map(({ label }) => label))
  expect(readLinkedCard(createCard({ entry_status: 'closed' })).status).toBe('closed')
})

test('a link contains 80 characters of the description', () => {
  const linkedCard = readLinkedCard(createCard({ description: '😀'.repeat(100) }))
  expect(getFacts(linkedCard).description).toBe('😀'.repeat(80))
})

const snapshot = writeSnapshot(createCard())

test.each([
  ['empty', ''],
  ['padded', `${snapshot}=`],
  ['not Base64url', `+${snapshot}`],
  ['cut off', snapshot.slice(0, -3)],
  ['of another version', btoa('{"v":2,"f":{}}').replaceAll('=', '')],
  ['without facts', btoa('{"v":1}').replaceAll('=', '')],
])('ignores a snapshot that is %s', (_, text) => {
  expect(readSnapshot(text)).toBeUndefined()
})

/** Every character is as wide as its font size. */
const measurerFor = (size: number) => ({
  measureText: (text: string) => ({ width: [...text].length * size }) as TextMetrics,
})
const getTextPositions = (card: ReturnType<typeof createCard>) =>
  Object.fromEntries(layOutCover(card, measurerFor).texts.map(({ text, x, y }) => [text, [x, y]]))

test('lays out the picture of a product', () => {
  const cover = layOutCover(createCard(), measurerFor)
  expect(cover.picture?.src).toBe('/art/goods-gpu.svg')
  expect(cover.boxes.at(-1)).toMatchObject({ x: 424, y: 434, width: 202 }) // the button
  expect(getTextPositions(createCard())).toMatchObject({
    'RTX 4090': [316, 84],
    '40张': [316, 239],
    货源地: [316, 267],
    产品状态: [477, 267],
    发票: [477, 325],
    '7天': [477, 413],
    '￥1.72万': [46, 462],
    含税: [308, 468],
  })
})

test('without a price, the button is in the middle and the rows keep their height', () => {
  const card = createCard({
    price: '',
    description: '',
    invoice_type: '',
    service_flags: [],
    condition_type: '',
    delivery_type: '',
  })
  expect(layOutCover(card, measurerFor).boxes.at(-1)).toMatchObject({ x: 240, width: 196 })
  expect(getTextPositions(card)).toMatchObject({ 数量: [316, 151], 货源地: [316, 227] })
})

test('without a picture of the goods, shows the name of the category', () => {
  const card = createCard({
    card_type: 'inquiry',
    market_category_name: '机柜',
    category_p_name: '',
    category_name: '',
    market_product_name: '四十二高标准机柜带配电',
  })
  const cover = layOutCover(card, measurerFor)
  expect(cover.picture).toBeUndefined()
  expect(getTextPositions(card)).toMatchObject({
    机柜: [166, 218],
    询价: [85, 47],
    型号: [326, 68],
    四十二高标准机柜带: [326, 102],
    配电: [326, 136],
    描述: [326, 184],
    数量: [326, 270],
  })
  expect(findCategoryPicture('DDR5 / 内存')).toBe('/art/goods-ram.svg') // unlike 机柜, memory has a picture
})
