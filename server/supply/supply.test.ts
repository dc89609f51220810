import { afterEach, beforeEach, expect, test } from 'vitest'
import { createTestClient } from '../createTestClient'
import { startServer } from '../index'
import type { LocalServer } from '../index'
import type { JsonObject } from '../routes'
import { supply } from '../world/supply'

let server: LocalServer
beforeEach(async () => {
  server = await startServer({ quiet: true })
})
afterEach(() => server.close())

// Ids: 何以川 7, 林晚舟 8, 陈屿 9.

const V2 = 'chat/group/supply/v2'

const clientFor = (name: string) => createTestClient(server, server.world.signIn(server.world.person(name)).token)

const inquiry = {
  card_type: 'inquiry',
  group_id: 12,
  market_category_code: 'gpu',
  market_category_name: 'GPU',
  market_product_code: 'H20',
  market_product_name: 'H20 96G',
  quantity: '8',
  valid_days: 3,
}

test('publishes, quotes and closes a card, refuses to edit a quoted one, and ignores repeated requests', async () => {
  const [heYichuan, chen, lu] = [clientFor('何以川'), clientFor('陈屿'), clientFor('陆远山')]
  const countsBefore = (await heYichuan('GET', 'chat/group/supply/stats', { group_id: 12 })).data
  const [first, second] = [
    await heYichuan('POST', `${V2}/publish`, { ...inquiry, operation_id: 'a' }),
    await heYichuan('POST', `${V2}/publish`, { ...inquiry, operation_id: 'a' }),
  ]
  expect(second).toEqual(first)
  expect((await heYichuan('GET', 'chat/group/supply/stats', { group_id: 12 })).data).toEqual({
    ...countsBefore,
    inquiry: countsBefore.inquiry + 1,
  })
  const { card_id, entry_id } = first.data.card

  const quote = { entry_id, expected_card_id: card_id, price: '98000', quantity: '8', exchange_time: '3天' }
  // Card 1 isn't the one that the entry shows.
  expect(await chen('POST', `${V2}/quote/create`, { ...quote, expected_card_id: 1, operation_id: 'b' })).toMatchObject({
    status: 400,
    message: '入口已变更，请刷新后重试',
  })
  expect(await chen('POST', `${V2}/quote/create`, { ...quote, operation_id: 'b' })).toMatchObject({ status: 200 })
  expect(await heYichuan('POST', `${V2}/quote/create`, { ...quote, operation_id: 'b' })).toMatchObject({
    message: '不能给自己报价',
  })
  expect((await heYichuan('GET', `${V2}/quote/list`, { entry_id })).data.list).toMatchObject([
    { quote_uid: 9, is_mine: 0, price: '98000' },
  ])
  expect((await lu('GET', `${V2}/quote/list`, { entry_id })).data.list).toEqual([])

  const change = { card_id, entry_id, quantity: '9' }
  expect((await heYichuan('POST', `${V2}/edit`, { ...change, operation_id: 'c' })).data).toMatchObject({
    quoted_entry_ids: [entry_id],
    conflicts: [{ quote_count: 1 }],
  })
  expect(await chen('POST', `${V2}/edit`, { ...change, operation_id: 'd' })).toMatchObject({
    message: '只能操作自己发布的卡片',
  })
  // An entry with quotes is only closed. It keeps its quantity, to which the server has added the unit.
  // The quote and the closing have each raised the revision.
  expect(
    (await heYichuan('POST', `${V2}/edit`, { ...change, operation_id: 'd', quote_conflict_mode: 'close' })).data.card,
  ).toMatchObject({ entry_status: 'closed', entry_revision: 3, quantity: '8张' })
  const page = await chen('GET', 'chat/group/message/list', { group_id: 12 })
  expect(JSON.parse(page.data.list.at(-1).msn)).toMatchObject({ entry_id, entry_status: 'closed' })
})

test('removed and muted members can only close their cards; disbanding a group closes all of its cards', async () => {
  const [heYichuan, owner] = [clientFor('何以川'), clientFor('陈屿')]
  const publish = async (operation_id: string) =>
    (await heYichuan('POST', `${V2}/publish`, { ...inquiry, group_id: 8, operation_id })).data.card
  const [first, second] = [await publish('a'), await publish('b')]
  const editInBothWays = async () =>
    [
      await heYichuan('POST', `${V2}/edit`, { ...first, quantity: '9' }),
      await heYichuan('POST', `${V2}/manage/edit/batch`, { card_id: first.card_id, entries: [first], quantity: '9' }),
    ].map(({ message }) => message)
  await owner('POST', 'chat/group/mute/member', { group_id: 8, user_ids: [7] })
  expect(await editInBothWays()).toEqual(['您已被管理员禁言', '您已被管理员禁言'])
  await owner('POST', 'chat/group/member/remove', { group_id: 8, user_ids: '7' })
  expect(await editInBothWays()).toEqual(['你已不在该群聊中', '你已不在该群聊中'])
  expect((await heYichuan('POST', `${V2}/close`, first)).data.card).toMatchObject({ entry_status: 'closed' })

  await owner('POST', 'chat/group/disband', { group_id: 8 })
  expect(supply.of(server.world).entries.find(({ entry_id }) => entry_id === second.entry_id)!.isClosed).toBe(true)
})

test('only the author and the owner of the card can list a quote', async () => {
  /** Counts the quotes by the user `uid` that the viewer can list. */
  const countQuotes = async (viewer: string, uid: number) =>
    (await clientFor(viewer)('GET', 'chat/group/supply/quote/user_list', { uid })).data.count
  const ownCount = await countQuotes('陈屿', 9)
  const receivedCount = await countQuotes('何以川', 9)
  expect(receivedCount).toBeGreaterThan(0)
  expect(ownCount).toBeGreaterThan(receivedCount)
  expect(await countQuotes('程小满', 9)).toBe(0)
})

test('a forwarded card keeps its owner, an edited copy belongs to its editor, and failed groups are reported', async () => {
  const heYichuan = clientFor('何以川')
  const source = (await heYichuan('GET', `${V2}/list`, { group_id: 8, type: 'inquiry', keyword: '林晚舟' })).data
    .list[0]
  server.world.groups.get(9)!.members.get(7)!.is_muted = 1
  const forwardRequest = { card_id: source.card_id, source_entry_id: source.entry_id, group_ids: [12, 9] }
  expect((await heYichuan('POST', `${V2}/forward/batch`, { ...forwardRequest, operation_id: 'a' })).data).toEqual({
    success_group_ids: [12],
    failed: [{ group_id: 9, reason: '您已被管理员禁言' }],
  })
  await heYichuan('POST', `${V2}/forward/batch/modified`, { ...forwardRequest, quantity: '3', operation_id: 'b' })
  // The product of the forwarded card.
  const { data } = await heYichuan('GET', `${V2}/list`, { group_id: 12, type: 'inquiry', keyword: 'H100' })
  expect(
    data.list
      .slice(0, 2)
      .map(({ card_payload }: JsonObject) => card_payload.user_id)
      .sort(),
  ).toEqual([7, 8])
})

test('a card whose message is deleted is no longer listed or counted', async () => {
  const group = server.world.groups.get(12)!
  const ownerMember = [...group.members.values()].find(({ role }) => role === 'owner')!
  const getTodaysCounts = async () =>
    (await clientFor('何以川')('GET', 'chat/group/supply/stats', { group_id: 12 })).data
  const countsBefore = await getTodaysCounts()
  const { data } = await clientFor('何以川')('POST', `${V2}/publish`, { ...inquiry, operation_id: 'a' })
  const owner = createTestClient(server, server.world.signIn(server.world.people.get(ownerMember.uid)!).token)
  const getListedIds = async () =>
    (await owner('GET', `${V2}/list`, { group_id: 12, type: 'all' })).data.list.map(({ log_id }: JsonObject) => log_id)
  expect(await getListedIds()).toContain(data.log_id)
  await owner('POST', 'chat/group/message/batch-delete', { group_id: 12, log_ids: [data.log_id] })
  expect(await getListedIds()).not.toContain(data.log_id)
  expect(await getTodaysCounts()).toEqual(countsBefore)
})

test('edits several entries of a card at once, refuses outdated revisions, and filters the list of own cards', async () => {
  const heYichuan = clientFor('何以川')
  const anyTime = { sent_within_days: 'all', expire_within_days: 'all' }
  const usualQuery = { type: 'inquiry', status: 'effective', behavior: 'all', keyword: '', ...anyTime }
  const list = async (query: object = {}) =>
    (await heYichuan('GET', `${V2}/user/management/list`, { ...usualQuery, ...query })).data
  const found = await list({ keyword: 'h100' })
  const [card] = found.list // card 1, which is in three groups, and whose first entry has three quotes
  expect(found.overview.effective_card_count).toBeGreaterThan(found.count)
  expect(card.groups.length).toBe(3)
  const entries = card.groups[0].entries.map(({ entry_id, entry_revision }: JsonObject) => ({
    entry_id,
    entry_revision,
  }))

  expect(
    await heYichuan('POST', `${V2}/manage/close/batch`, {
      card_id: 1,
      entries: [{ ...entries[0], entry_revision: 1 }],
      operation_id: 'a',
    }),
  ).toMatchObject({ status: 400, message: '群聊消息版本已更新，请刷新后重试' })
  const editRequest = { card_id: 1, entries, quantity: '4' }
  expect(
    (await heYichuan('POST', `${V2}/manage/edit/batch`, { ...editRequest, operation_id: 'b' })).data.conflicts,
  ).toMatchObject([{ group_id: 8, quote_count: 3 }])
  await heYichuan('POST', `${V2}/manage/edit/batch`, {
    ...editRequest,
    operation_id: 'c',
    quote_conflict_mode: 'repost',
  })
  const [editedCard] = (await list({ keyword: 'h100' })).list
  // The first entry had quotes, and the last one replaces it.
  const statuses = editedCard.groups[0].entries.map(({ entry_status }: JsonObject) => entry_status)
  expect(statuses).toEqual(['closed', 'edited', 'active'])
  expect((await list({ status: 'closed' })).list.map(({ card_id }: JsonObject) => card_id)).toContain(1)
  // `none`: nobody has quoted or contacted.
  expect((await list({ behavior: 'none' })).list.map(({ card_id }: JsonObject) => card_id)).not.toContain(1)
})
