/*
 * Checks how server records in their various wrappings become cards, and what is then derived from
 * a card: rows, facts, validity, status and the actions offered to a viewer. Most tests build a
 * record with `message` or `readLegacyCard`, which differ in the message type and so lead
 * `readCard` to current or legacy cards. Times are written as China time and compared in
 * milliseconds, so results don't depend on the machine's zone. Tests that rely on the current time
 * set a fake clock, which is reset after each test.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { getCardActions } from './actions'
import {
  getDetailRows,
  getFacts,
  getInactiveLabel,
  getValidity,
  isActive,
  readCard,
  readCardUpdate,
  updateCard,
} from './card'
import { readCardKind } from './kinds'

// Without this, a clock fixed by one test would stay in force for the tests after it.
afterEach(() => {
  vi.useRealTimers()
})

/** Milliseconds of a time in China. */
const parseChinaTime = (text: string) => Date.parse(`${text}+08:00`)

/**
 * As the server sends it in a group message. The summary's 描述 is outdated, its 成色 differs from `product_status`,
 * and its 备注 is empty.
 */
const payload = {
  card_type: 'inquiry',
  card_id: 5,
  entry_id: 51,
  entry_revision: 3,
  entry_status: 'active',
  card_status: 'active',
  expires_at: '2026-06-30 18:00:00',
  user_id: 8,
  title: '询价 H100 八卡整机',
  tag: 'GPU',
  market_category_name: 'GPU',
  market_product_name: 'H100 / 80G SXM5',
  quantity: '2台',
  description: '上海交付',
  product_status: 'new',
  summary: [
    { label: '型号 / 描述', value: 'H100 / 80G SXM5' },
    { label: '描述', value: 'an older one' },
    { label: '数量', value: '2台' },
    { label: '成色', value: '拆新' },
    { label: '有效期', value: '2026-06-30 18:00:00' },
    { label: '备注', value: '' },
  ],
}
/**
 * `msn_type` 23 is an inquiry, unless the content has another `card_type`. The sender, `uid`, isn't the card's
 * publisher.
 */
const message = (content: object, fields: object = {}) => ({
  msn_type: 23,
  log_id: 900,
  group_id: 12,
  uid: 9,
  msn: JSON.stringify(content),
  ...fields,
})
/**
 * Shared by several tests. That works because `updateCard` returns a new card instead of changing
 * this one.
 */
const card = readCard(message(payload))

test('reads the same card from all forms that the server wraps it in', () => {
  // The payload is JSON inside JSON that is itself encoded once more, so the reader has to unwrap
  // several levels.
  const wrapped = JSON.stringify(JSON.stringify({ card_payload: JSON.stringify(payload) }))
  for (const source of [message({}, { msn: wrapped }), message({}, { msn: payload }), card.payload]) {
    // The defaults come before the source, so they only fill in ids that it lacks. The raw payload
    // is left out, as the result should be the same however the record was wrapped.
    const { payload: _, ...read } = readCard({ log_id: 900, group_id: 12, ...source })
    expect(read).toMatchObject({
      kind: 'inquiry',
      key: '12:900',
      cardId: 5,
      entryId: 51,
      revision: 3,
      status: 'open',
      publisher: { id: 8 },
      title: '询价 H100 八卡整机',
    })
    expect(read.rows).toEqual(card.rows)
  }
})

// The tests run in another time zone than China's, so deadlines begin with 北京时间.
test("shows the server's summary rows with display texts", () => {
  // The outdated 描述 is replaced by the payload's `description`, the empty 备注 disappears, and the
  // combined label 型号 / 描述 is shortened to 型号.
  expect(card.rows).toEqual([
    { label: '型号', value: 'H100 / 80G SXM5' },
    { label: '描述', value: '上海交付' },
    { label: '数量', value: '2台' },
    { label: '成色', value: '二手' }, // the display text for 拆新
    { label: '有效期', value: '北京时间 06-30 18:00' },
  ])
  // These rows are built from the facts, not from the summary. The condition is therefore 全新, from
  // `product_status` new, while the card's own row shows 二手 from the summary.
  expect(getDetailRows(card).map(({ label, value }) => `${label} ${value}`)).toEqual([
    '品类 GPU',
    '型号 H100 / 80G SXM5',
    '描述 上海交付',
    '数量 2台',
    '产品状态 全新',
    '截止日期 北京时间 06-30 18:00',
  ])
})

// Cases without a `card_type` are inquiries, through the type 23 that `message` sets. Several
// cases fix which source wins: a direct field comes before the summary, but an empty value or 未填写
// counts as missing and lets the next source in. A tax flag of 0 is a value, not a missing one.
test.each([
  [
    'a product with codes',
    {
      card_type: 'product',
      category_p_name: 'GPU',
      category_name: 'GPU / RTX 4090',
      price: '17200',
      tax_type: 'tax_included',
      service_flags: ['质保', '包邮'],
      delivery_type: 'spot',
    },
    { category: 'GPU', model: 'RTX 4090', price: '17200', tax: '含税', services: ['质保', '包邮'], delivery: '现货' },
  ],
  [
    'a purchase',
    { card_type: 'purchase', category_p_name: '内存', category_name: 'DDR5 64G', quantity: 96, unit: '条' },
    { category: '内存', model: 'DDR5 64G', quantity: '96 条' },
  ],
  ['a purchase with a unit but no quantity', { card_type: 'purchase', unit: '条' }, { quantity: '' }],
  [
    'a card with only summary rows',
    {
      card_type: 'product',
      summary: [
        { name: '品类：', text: '硬盘' },
        { key: '型号', content: 'U.2 3.84T' },
        { label: '库存', value: 60 },
      ],
    },
    { category: '硬盘', model: 'U.2 3.84T', quantity: '60' },
  ],
  [
    'a product with only the path of its model',
    { card_type: 'product', category_name: 'GPU / RTX 4090' },
    { category: 'GPU', model: 'RTX 4090' },
  ],
  [
    'an inquiry whose summary has other labels',
    {
      summary: [
        { label: '产品状态', value: 'split_new' },
        { label: '产品', value: 'A100' },
      ],
    },
    { model: 'A100', condition: '拆机新' },
  ],
  [
    'a card with an empty row before a filled one',
    {
      summary: [
        { label: '型号', value: '' },
        { label: '配置', value: 'H100 八卡' },
      ],
    },
    { model: 'H100 八卡' },
  ],
  ['a card with the tax as a flag', { card_type: 'product', is_tax: 0 }, { tax: '未税' }],
  [
    'a card with 未填写 as a value',
    { market_product_name: '未填写', summary: [{ label: '型号', value: 'A100' }] },
    { model: 'A100' },
  ],
])('reads the facts of %s', (_, fields, facts) => {
  expect(getFacts(readCard(message(fields)))).toMatchObject(facts)
})

test('shows the duration of the validity if its end is unknown', () => {
  const readValidity = (fields: object) => getValidity(readCard(message(fields)))
  // An end date takes priority over the number of days, and with neither the text is empty.
  expect(readValidity({ valid_days: 7 })).toBe('7天')
  expect(readValidity({ valid_days: 7, expires_at: payload.expires_at })).toBe('北京时间 06-30 18:00')
  expect(readValidity({})).toBe('')
})

test('applies only newer updates of the same card', () => {
  // Each call creates a new source object. `readCardUpdate` remembers results by object, so a
  // reused and altered one would return its earlier result.
  const update = (revision: number, fields: object = {}, logId = 900) =>
    readCardUpdate({ group_id: 12, log_id: logId, card: { entry_revision: revision, ...fields } })!
  // The card has revision 3, so an equal revision isn't newer. `toBe` requires the same object
  // back, not just an equal one.
  expect(updateCard(card, update(3, { quantity: '9台' }))).toBe(card)
  // Revision 4 would be newer, but the key 12:901 belongs to another message.
  expect(updateCard(card, update(4, {}, 901))).toBe(card)
  expect(readCardUpdate({ group_id: 12, log_id: 900 })).toBeUndefined()
  // Revisions may skip a number. The update is merged over the old payload, so the title survives
  // though the update has none, and `edited_at` in seconds becomes milliseconds.
  const changed = updateCard(card, update(5, { quantity: '3台', entry_status: 'closed', edited_at: 1_780_000_000 }))
  expect(changed).toMatchObject({ revision: 5, status: 'closed', editedAt: 1_780_000_000_000, title: card.title })
  // An update that arrives late, 4 after 5, must not bring the card back to an older state.
  expect(updateCard(changed, update(4))).toBe(changed)
})

test("fields beside the card in a list take priority over the card's own", () => {
  // The payload inside has revision 3, and the 7 beside it must win. The count arrives as text and
  // the flag as 1.
  const listedCard = readCard({
    card_payload: JSON.stringify(payload),
    entry_revision: 7,
    log_id: 44,
    group_id: 3,
    quote_count: '2',
    has_quoted: 1,
    sent_at: '2026-06-18 09:00:00',
  })
  expect(listedCard).toMatchObject({
    key: '3:44',
    revision: 7,
    quoteCount: 2,
    hasQuoted: true,
    sentAt: parseChinaTime('2026-06-18T09:00:00'),
  })
})

/**
 * The owner's id is the text '8' while the payload has the number 8, so ownership must not depend
 * on the type of an id.
 */
const [owner, other] = [{ id: '8' }, { id: 7 }]
/**
 * One second before the deadline and exactly on it: `isActive` already counts a card as expired
 * when the time equals `expiresAt`.
 */
const [beforeExpiry, afterExpiry] = [parseChinaTime('2026-06-30T17:59:59'), parseChinaTime('2026-06-30T18:00:00')]

// An inactive card offers nothing here, even to its owner. In the last case both the viewer's id
// and the publisher's are empty; they must not count as equal, or a visitor would be offered the
// owner's actions.
test.each([
  ['the owner of an inquiry', payload, owner, beforeExpiry, 'close edit forward'],
  ['another user', payload, other, beforeExpiry, 'quote forward'],
  ['the owner of an expired card', payload, owner, afterExpiry, ''],
  ['the owner of a closed card', { ...payload, entry_status: 'closed' }, owner, beforeExpiry, ''],
  [
    'another user, for a card that has ended in all groups',
    { ...payload, card_status: 'ended' },
    other,
    beforeExpiry,
    '',
  ],
  ['another user, for a product', { ...payload, card_type: 'product' }, other, beforeExpiry, 'contact forward'],
  [
    'a user who was removed from the group',
    { ...payload, card_type: 'purchase' },
    { ...other, isRemoved: true },
    beforeExpiry,
    'forward',
  ],
  ['a visitor, for a card without a publisher', { ...payload, user_id: '' }, { id: '' }, beforeExpiry, 'quote forward'],
])('offers the right actions to %s', (_, content, viewer, now, actions) => {
  // Without a `uid`, the message names nobody else who could count as the publisher.
  const shownCard = readCard(message(content, { uid: undefined }))
  // The time is passed in, so the result doesn't depend on when the test runs.
  expect(getCardActions(shownCard, viewer, !isActive(shownCard, now)).join(' ')).toBe(actions)
})

test('an inactive card shows whether it was closed or has expired', () => {
  expect(getInactiveLabel(readCard(message({ ...payload, entry_status: 'closed' })))).toBe('已关闭')
  // This card's status is still open. `getInactiveLabel` looks only for closed and calls
  // everything else expired, so `isActive` has to be asked first.
  expect(getInactiveLabel(card)).toBe('已失效')
})

/** `type` 20: inquiry, 21: purchase, 22: product. */
const readLegacyCard = (type: number, content: unknown, fields: object = {}) =>
  readCard({ msn_type: type, log_id: 3, group_id: 12, msn: JSON.stringify(content), ...fields })

test('reads a card of an earlier version', () => {
  // The card has no sending time to take the year of 6.30 from, so the clock is set to 2026.
  vi.useFakeTimers({ now: parseChinaTime('2026-06-18T12:00:00') })
  const purchase = readLegacyCard(21, {
    data: { post_id: 77, demand_category: '内存', requirement: 'DDR5 64G' },
    msn: { requirement: 'DDR5 96G' },
    quantity: '48条',
    description: '拆机的也行',
    valid_date: '6.30',
  })
  // A date without a time lasts until the end of that day in China. The kind comes from the
  // message type 21, as the content names none.
  expect(purchase).toMatchObject({
    kind: 'purchase',
    isLegacy: true,
    cardId: 77,
    title: '求购信息',
    expiresAt: parseChinaTime('2026-06-30T23:59:59.999'),
  })
  // The requirement is given twice, and the one under `msn` wins over the one under `data`: 96G,
  // not 64G.
  expect(purchase.rows).toEqual([
    { label: '品类', value: '内存' },
    { label: '型号', value: 'DDR5 96G' },
    { label: '描述', value: '拆机的也行' },
    { label: '数量', value: '48条' },
    { label: '有效期', value: '北京时间 06-30 23:59' },
  ])
  const withUnlabelledRow = readLegacyCard(20, { model: 'A800', summary: [{ value: '急' }] })
  expect(withUnlabelledRow.rows).toEqual([{ label: '型号', value: 'A800' }])
  // Content that isn't an object still gives a card with a kind and title, only without rows,
  // instead of an exception.
  expect(readLegacyCard(20, 'no card at all')).toMatchObject({ kind: 'inquiry', title: '询价单', rows: [] })
})

test("a legacy card can't be changed, but its quotes can be read in a private chat or after it has expired", () => {
  const getActions = (...args: Parameters<typeof getCardActions>) => getCardActions(...args).join(' ')
  expect(getActions(readLegacyCard(21, {}), other)).toBe('contact forward')
  const ownInquiry = readLegacyCard(20, { quote_count: 1 }, { is_sent: 1 }) // the viewer has sent it
  // `is_sent` makes the viewer the owner although the card names no publisher, so 'quote' is
  // missing. Closing and editing aren't offered because the card is a legacy one.
  expect(getActions(ownInquiry, other)).toBe('forward')
  expect(getActions(ownInquiry, { ...other, isPrivate: true })).toBe('look forward')
  const isOver = true
  expect(getActions(ownInquiry, other, isOver)).toBe('look')
})

test('a legacy card with a number of days is still valid at the exact end, unlike a card with a date', () => {
  vi.useFakeTimers({ now: parseChinaTime('2026-06-18T12:00:00') })
  // Sent at noon on June 15 with 3 days, the validity ends at noon on June 18, exactly the time of
  // the fake clock. `send_time` is given in seconds, hence the division.
  const threeDays = readLegacyCard(22, { valid_days: 3 }, { send_time: parseChinaTime('2026-06-15T12:00:00') / 1000 })
  expect(isActive(threeDays)).toBe(true)
  // `expiresAt` is one millisecond after the end, so the card is active at the end itself and
  // inactive one millisecond later.
  expect(isActive(threeDays, Date.now() + 1)).toBe(false)
})

// The missing year is the one that puts the date nearest to the sending time: 01-02 on a card sent
// on 2026-12-30 is in 2027, but 12-30 on one sent three days earlier is in 2026.
test.each([
  ['2026-12-30', '01-02 18:00', '2027-01-02T18:00:00'],
  ['2026-12-27', '12-30', '2026-12-30T23:59:59.999'],
  ['2026-05-13', '5.20', '2026-05-20T23:59:59.999'],
])('a card from %s that is valid until %s expires at %s, whenever it is read', (sent, until, end) => {
  // One clock before the new year and one after it. If the year came from the clock, a card would
  // change its deadline overnight.
  for (const now of ['2026-12-31T12:00', '2027-01-01T08:00']) {
    vi.useFakeTimers({ now: parseChinaTime(now) })
    expect(readLegacyCard(22, { valid_date: until }, { send_time: `${sent} 09:00:00` }).expiresAt).toBe(
      parseChinaTime(end),
    )
  }
})

// Case and surrounding spaces don't matter. An unknown name gives `undefined` rather than a
// default, so that `readCard` can go on to the message type.
test.each([
  ['goods', 'product'],
  [' SOURCING ', 'purchase'],
  ['inquiry_order', 'inquiry'],
  ['weather', undefined],
  [undefined, undefined],
])('reads the kind %s as %s', (name, kind) => {
  expect(readCardKind(name)).toBe(kind)
})
