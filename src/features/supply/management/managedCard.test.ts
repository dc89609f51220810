import { expect, test } from 'vitest'
import type { ManagedCardRecord, ManagedEntryRecord } from '@/api/supply'
import type { CardForm } from '@/domain/cards/form'
import { buildBatchEditBody, describeDifferences, findConflicts, toBatchForm } from './batch'
import { countResponses, filterGroupEntries, mergeEntryDetail, readManagedCard } from './managedCard'
import type { LifecycleFilter } from './managedCard'
import { describeEntryCounts, describeResponses, formatExpiry, formatPriceRange, getEntryTitle } from './texts'

/** The server's record of a message with the card. */
const entry = (entry_id: number, entry_status: string, fields: Partial<ManagedEntryRecord> = {}) =>
  ({
    entry_id,
    entry_revision: 1,
    entry_status,
    sent_at: '2026-06-16 09:05:00',
    quote_count: 0,
    contact_user_count: 0,
    ...fields,
  }) as ManagedEntryRecord

const record = (entries: ManagedEntryRecord[], fields: object = {}) =>
  ({
    card_id: 5,
    card_type: 'inquiry',
    display_status: 'effective',
    card_payload: { market_category_name: 'GPU', market_product_name: 'H100', quantity: '2台' },
    contact_user_count: 4,
    effective_contact_user_count: 2,
    groups: [{ group_id: 1, group_name: '', group_avatar: '', group_avatar_members: ['', 'a'], entries }],
    ...fields,
  }) as unknown as ManagedCardRecord

test.each([
  ['one message is still effective', ['closed', 'edited'], {}, 'effective'], // an edited message is effective
  ['all messages have expired', ['expired', 'expired'], {}, 'expired'],
  ['no message is effective', ['expired', 'closed'], {}, 'closed'],
  ['there is no message', [], {}, 'closed'],
  ['the server calls the card expired', ['active'], { display_status: 'expired' }, 'expired'],
])('reads the status of a card when %s', (_, statuses, fields, lifecycle) => {
  const entries = statuses.map((status, id) => entry(id, status))
  expect(readManagedCard(record(entries, fields)).lifecycle).toBe(lifecycle)
})

test('describes a card: its title, messages, responses and end date', () => {
  const entries = [
    entry(1, 'active', { quote_count: 3, edited_at: 1 }),
    entry(2, 'closed', { quote_count: 1 }),
    entry(3, 'expired'),
  ]
  const card = readManagedCard(record(entries))
  expect(card).toMatchObject({
    title: 'H100',
    groups: [{ name: '未命名群聊', memberAvatars: ['a'], entries: [{ isEdited: true }, {}, {}] }],
  })
  const count = (filter: LifecycleFilter) => ({
    responses: countResponses(card, filter),
    messages: describeEntryCounts(card, filter),
  })
  expect(count('all')).toEqual({ responses: 4, messages: '生效中 1 · 已关闭 1 · 已过期 1' })
  expect(count('effective')).toEqual({ responses: 3, messages: '生效中 1 条 · 共 3 条' })
  const groups = filterGroupEntries(card, ({ lifecycle }) => lifecycle === 'effective')
  expect(groups.map(({ visibleEntries }) => visibleEntries.length)).toEqual([1])
  expect(getEntryTitle(card.groups[0]!, 2)).toBe('第 2 次发送')
  // The second of only two messages.
  expect(getEntryTitle({ ...card.groups[0]!, entries: card.groups[0]!.entries.slice(1) }, 3)).toBe('再次发送')
  // A product gets no quotes. Its responses are the users who have contacted the publisher.
  const product = readManagedCard(record(entries, { card_type: 'product' }))
  expect({ all: countResponses(product), effective: countResponses(product, 'effective') }).toEqual({
    all: 4,
    effective: 2,
  })
  expect(describeResponses('product', 0)).toBe('暂无联系')
  const cardWithEndDate = readManagedCard(record([], { card_payload: { expires_at: '2026-06-30 02:00:00' } }))
  expect(formatExpiry(cardWithEndDate)).toBe('06-30') // in New York, the time zone of the tests, it is still the 29th
})

test.each([
  [{ min: '214800', max: '220000' }, '21.48～22万'],
  [{ min: '8000', max: '10000' }, '8000～1万'],
  [{ min: '10000', max: '10000.00' }, '1万'],
  [{ min: '', max: '800.50' }, '800.5'],
  [{ min: '面议' }, '面议'],
  [{}, ''],
])('formats the price range %o as %s', (prices, text) => {
  expect(formatPriceRange(prices)).toBe(text)
})

test("a detail updates its message; the main message's detail also updates the card's content", () => {
  // Message 1 was sent last, so it is the main message.
  const first = mergeEntryDetail(record([entry(1, 'active', { sent_at: 1781658300 }), entry(2, 'active')]), {
    entry_id: 1,
    entry_revision: 1,
    entry_status: 'active',
    quantity: '4台',
  } as never)
  const next = mergeEntryDetail(first, {
    entry_id: 2,
    entry_revision: 7,
    entry_status: 'closed',
    quantity: '9台',
  } as never)
  const card = readManagedCard(next)
  expect(card.groups[0]!.entries).toMatchObject([
    { revision: 1, lifecycle: 'effective' },
    { revision: 7, lifecycle: 'closed' },
  ])
  expect(card.content.payload).toMatchObject({ quantity: '4台', market_product_name: 'H100' })
  expect(
    mergeEntryDetail(next, { entry_id: 2, entry_revision: 6, entry_status: 'active', quantity: '2台' } as never),
  ).toBe(next) // an older revision changes nothing
  const now = 1_781_600_000_000
  const expiring = { entry_id: 1, entry_revision: 1, entry_status: 'active', expires_at: now / 1000 }
  const later = mergeEntryDetail(next, expiring as never, now)
  expect(readManagedCard(later).groups[0]!.entries[0]).toMatchObject({ lifecycle: 'expired' })
})

test('finds messages with quotes and their groups, also when the server only returns the ids', () => {
  const card = readManagedCard(record([entry(1, 'active', { quote_count: 3 }), entry(2, 'active')]))
  const conflicts = [{ entry_id: 1, group_id: 1, quote_count: 3 }]
  for (const reply of [{ conflicts }, { quoted_entry_ids: ['1'] }])
    expect(findConflicts(card, reply)).toEqual(conflicts)
  expect(findConflicts(card, {})).toEqual([])
})

test('an edit contains only changed fields and effective messages', () => {
  const card = readManagedCard(record([entry(1, 'active'), entry(2, 'closed'), entry(3, 'active')]))
  const form = toBatchForm(card, [1, 2])
  expect(buildBatchEditBody(card, [1, 2], form, { ...form })).toBeUndefined()
  expect(buildBatchEditBody(card, [1, 2], form, { ...form, quantity: '16' })).toEqual({
    card_id: 5,
    entries: [{ entry_id: 1, entry_revision: 1 }],
    quantity: '16',
  })
})

test('an edit makes the selected messages equal, and says before where they differ', () => {
  const content = {
    card_type: 'product',
    price: '49000',
    tax_type: '含税',
    condition_type: '拆机新',
    valid_days: 7,
    quantity: '4张',
  } as const
  const card = readManagedCard(
    record(
      [
        entry(1, 'active', { sent_at: 2, card_payload: content }),
        entry(2, 'active', {
          sent_at: 1,
          card_payload: { ...content, price: '52000.00', condition_type: '全新', valid_days: 3 },
        }),
        // The same price in another form.
        entry(3, 'active', { sent_at: 0, card_payload: { ...content, price: '4.9万' } }),
      ],
      { card_type: 'product' },
    ),
  )
  const edit = (ids: number[], changes: Partial<CardForm> = {}) => {
    const form = toBatchForm(card, ids)
    const body = buildBatchEditBody(card, ids, form, { ...form, ...changes })
    const { card_id: _card, entries: _entries, ...changedFields } = body ?? {}
    return { shownPrice: form.price, differences: describeDifferences(card, ids), ...changedFields }
  }
  // The form has no option for 拆机新, so the main message keeps it, and the other one gets it.
  expect(edit([1, 2])).toEqual({
    shownPrice: '49000',
    differences: '有效期、价格、成色',
    price: '49000',
    condition_type: '拆机新',
    valid_days: 7,
  })
  expect(edit([1, 2], { price: '52000', condition: 'new', days: 3 })).toMatchObject({
    price: '52000',
    condition_type: '全新',
    valid_days: 3,
  })
  expect(edit([1, 3])).toEqual({ shownPrice: '49000', differences: '' })
  expect(edit([2], { quantity: '5' })).toEqual({ shownPrice: '52000.00', differences: '', quantity: '5' })
})
