/*
 * Tests private, group and shop chats from end to end, with real WebSocket connections and HTTP
 * requests to a local server. Each simulated user has a socket, a list of received frames and an
 * HTTP client that share one sign-in. A typical test sends a frame as one user, waits for the
 * frames that arrive at others, and then reads the stored state over HTTP.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { WebSocket } from 'ws'
import { createTestClient } from './createTestClient'
import { startServer } from './index'
import type { LocalServer } from './index'
import type { JsonObject } from './routes'
import type { Person } from './world'

/**
 * Each test gets a new server, because the tests change its data and rely on ids and counts of the
 * seed.
 */
let server: LocalServer
beforeEach(async () => {
  server = await startServer({ quiet: true })
})
// Returns the promise, so that Vitest waits until the server is closed.
afterEach(() => server.close())

// Ids: 何以川 7, 林晚舟 8, 陈屿 9, 顾南 10, 徐朗 12, 唐师傅数码 14. 陈屿 owns group 8, and answers the customers of
// shop 3. `chat_type` of a group is 'group' in messages, and 3 in conversations.
// `msn_type` 1: text, 3: picture, 5: the order with the id `msn`, 100: withdraws the message with the id `msn`.
// Some frames get no reply. A request whose result is unused waits until the server has handled the frames before it.

/** Connects a user. `next` waits for a frame of a type and returns its data. Without a type, it waits for an error. */
async function connectUser(person: Person) {
  // Signs in on each call, so connecting the same person twice simulates two devices.
  const { token } = server.world.signIn(person)
  const socket = new WebSocket(`${server.url.replace('http', 'ws')}/?type=user&token=${token}`)
  // Frames that have arrived and that no call of `next` has taken yet.
  const frames: JsonObject[] = []
  // Replaced while `next` waits. A frame that arrives at another time is just stored.
  let onFrame = () => {}
  socket.onmessage = ({ data }) => {
    frames.push(JSON.parse(String(data)))
    onFrame()
  }
  // The message handler is already set at this point, so frames sent right after the connection
  // opens aren't lost.
  await new Promise(resolve => {
    socket.onopen = resolve
  })

  return {
    frames,
    sendFrame: (type: string, data: object) => socket.send(JSON.stringify({ type, data })),
    // Takes the oldest matching frame out of the list, and leaves others for later calls. It has
    // no time limit of its own: if the frame doesn't come, the test runs into that of Vitest.
    async next(type?: string): Promise<JsonObject> {
      for (;;) {
        // Error frames have no `type`, so an undefined `type` finds them. As they have no `data`
        // either, the whole frame is returned.
        const index = frames.findIndex(frame => frame.type === type)
        if (index >= 0) {
          const [frame] = frames.splice(index, 1)
          return type ? frame!.data : frame!
        }
        // The new frame may have a different type, so the loop searches again. There is one
        // `onFrame` per connection, so two calls of `next` must not wait at the same time.
        await new Promise<void>(resolve => {
          onFrame = resolve
        })
      }
    },
    call: createTestClient(server, token),
  }
}

const connectAs = (name: string) => connectUser(server.world.person(name))

test('sends a group message unchanged to all members, and moves the conversation to the top', async () => {
  const [heYichuan, chen] = [await connectAs('何以川'), await connectAs('陈屿')]
  // The leading space and the tag would reveal trimming or escaping.
  heYichuan.sendFrame('group_chat', { group_id: 8, msn: ' <b>好</b>', msn_type: 1, at_user_ids: [9] })

  // The author also receives the message, with `is_sent` 1, while other members get 0.
  const echo = await heYichuan.next('group_chat')
  expect(echo).toMatchObject({
    group_id: 8,
    chat_type: 'group',
    msn: ' <b>好</b>',
    msn_type: 1,
    uid: 7,
    is_sent: 1,
    user: { nickname: '何以川' },
  })
  expect(await chen.next('group_chat')).toMatchObject({
    log_id: echo.log_id,
    is_sent: 0,
    at_me: 1,
    group: { group_name: '华东算力现货交流群' },
  })
  // The same message also updates the member's row in the list of conversations: one unread
  // message, which mentions them.
  expect((await chen.next('group_chat_list')).item).toMatchObject({
    chat_type: 3,
    num: 1,
    at_me: 1,
    last_log_id: echo.log_id,
  })

  const { data } = await chen.call('GET', 'service/lst')
  expect(data.list[0]).toMatchObject({ group_id: 8, last: { log_id: echo.log_id } })
  // Messages are listed from old to new, so the newest is the last one, even on a page of 3.
  const page = await chen.call('GET', 'chat/group/message/list', { group_id: '8', limit: '3' })
  expect(page.data.list.at(-1)).toMatchObject({ log_id: echo.log_id })
})

test('counts an unread private message until its recipient reads it', async () => {
  const [heYichuan, xu] = [await connectAs('何以川'), await connectAs('徐朗')]
  // The seed may contain unread messages, so the test compares with the count before.
  const countBefore = (await xu.call('GET', 'user/notice/count')).data.socket_count
  // The id is sent as a string here, but comes back as a number.
  heYichuan.sendFrame('u_user_chat', { uuid: '12', msn: '到货了吗？', msn_type: 1 })
  const { service_user_id, ...echo } = await heYichuan.next('u_user_chat')
  expect(echo).toMatchObject({ uuid: 12, msn: '到货了吗？', user: { uid: 7 } })
  // Both users get the same `service_user_id`, which identifies their conversation.
  expect(await xu.next('u_user_chat')).toMatchObject({ ...echo, service_user_id })
  // `uuid` is the other user from the recipient's point of view: 7 here, while the message itself
  // has 12.
  expect((await xu.next('chat_list')).item).toMatchObject({ service_user_id, uuid: 7, num: 1 })

  expect((await xu.call('GET', 'user/notice/count')).data.socket_count).toBe(countBefore + 1)
  await xu.call('POST', 'user/notice/read/0', { action: 5, service_user_id }) // 5: one private chat
  expect((await xu.call('GET', 'user/notice/count')).data.socket_count).toBe(countBefore)
  expect((await xu.next('chat_list')).item.num).toBe(0) // on all their phones

  // A user with an open chat reads new messages immediately, until the connection breaks.
  xu.sendFrame('user_chat_start', { uuid: 7 })
  await xu.call('GET', 'service/historyV2/0', { uuid: '7' })
  heYichuan.sendFrame('u_user_chat', { uuid: 12, msn: '在吗？', msn_type: 1 })
  expect((await xu.next('chat_list')).item.num).toBe(0)
  // Breaks the connection without a `user_chat_end`. The HTTP client still works, as it doesn't
  // use the socket.
  server.cutSockets(12)
  await heYichuan.call('GET', 'user/notice/count') // meanwhile the server notices that the connection is gone
  heYichuan.sendFrame('u_user_chat', { uuid: 12, msn: '？', msn_type: 1 })
  await heYichuan.next('u_user_chat')
  // Repeats the request until the count is right. The message before was read immediately, so only
  // the last one is added to `countBefore`.
  await vi.waitFor(async () =>
    expect((await xu.call('GET', 'user/notice/count')).data.socket_count).toBe(countBefore + 1),
  )
})

test('marks messages as read while one device shows the chat, even if another device closes a different chat', async () => {
  const [phone, otherPhone, lin] = [await connectAs('何以川'), await connectAs('何以川'), await connectAs('林晚舟')]
  // The devices show different chats. If the server kept one open chat per user instead of per
  // device, the other phone would replace or close this one, and the message would stay unread.
  phone.sendFrame('user_chat_start', { uuid: 8 })
  otherPhone.sendFrame('user_chat_start', { uuid: 9 })
  otherPhone.sendFrame('user_chat_end', { uuid: 9 })
  await otherPhone.call('GET', 'service/lst')
  lin.sendFrame('u_user_chat', { uuid: 7, msn: '在吗？', msn_type: 1 })
  expect((await otherPhone.next('chat_list')).item.num).toBe(0)
})

test("a private inquiry is visible to its two users, takes quotes until it is withdrawn, and can't be withdrawn with a quote", async () => {
  const [heYichuan, lin] = [await connectAs('何以川'), await connectAs('林晚舟')]
  // Returns two ids: that of the chat message, which withdrawing needs, and that of the inquiry
  // inside its JSON, which quotes refer to.
  const sendInquiry = async () => {
    const inquiry = { uuid: 8, market_category_code: 'gpu', market_product_code: 'H20', valid_days: 1 }
    const { message } = (await heYichuan.call('POST', 'service/supply/inquiry/create', inquiry)).data
    return { id: message.service_log_id, post_id: JSON.parse(message.msn).post_id }
  }
  // Returns the reply's message, which tells a refusal from a success.
  const quote = async (post_id: number) => {
    const fields = { post_id, price: '98000', quantity: '8', exchange_time: '3天' }
    return (await lin.call('POST', 'chat/group/supply/quote/create', fields)).message
  }
  const withdraw = (id: number) => heYichuan.sendFrame('u_user_chat', { uuid: 8, msn: String(id), msn_type: 100 })

  // The first inquiry is withdrawn before it gets a quote, the second gets a quote first.
  const [first, second] = [await sendInquiry(), await sendInquiry()]
  const readStatus = async (name: string) =>
    (await (await connectAs(name)).call('GET', 'chat/group/supply/detail', { id: first.post_id })).status
  // The recipient can open the inquiry, while a user outside the chat is refused.
  expect(await readStatus('林晚舟')).toBe(200)
  expect(await readStatus('顾南')).toBe(400)
  withdraw(first.id)
  // Waits until the withdrawal has taken effect. The quote is sent over a different connection and
  // could otherwise arrive first.
  await lin.next('revoke')
  expect(await quote(first.post_id)).toBe('该询价已失效')
  expect(await quote(second.post_id)).toBe('报价已提交')
  // Inquiries in private chats count as legacy cards. Three unread quotes are in the seed.
  expect(await heYichuan.next('supply_quote_count')).toMatchObject({
    unread_count: 4,
    source_type: 'legacy',
    post_id: second.post_id,
  })
  withdraw(second.id)
  expect(await heYichuan.next()).toEqual({ status: 400, message: '该询价已有报价，不能撤回' })
  // The refused withdrawal left the inquiry in the chat, and its card now counts the quote.
  const { data } = await heYichuan.call('GET', 'service/historyV2/0', { uuid: '8' })
  expect(JSON.parse(data.list.at(-1).msn).quote_count).toBe(1)
})

test("passes messages between a customer and the shop's customer service, and lets nobody else write for the shop", async () => {
  const [heYichuan, chen] = [await connectAs('何以川'), await connectAs('陈屿')]
  // Sends an order instead of text: with type 5, '88' is the id of the order.
  heYichuan.sendFrame('send_chat', { mer_id: '3', msn: '88', msn_type: 5 })
  expect(await chen.next('send_chat')).toMatchObject({ mer_id: 3, uid: 7, send_type: 0, msn: '88' })
  chen.sendFrame('service_chat', { mer_id: 3, uid: 7, msn: '今天发货', msn_type: 1 })
  // The customer sees the name of the shop, not that of the person who answers. `send_type` is 1
  // for messages from the shop and 0 for those from the customer.
  expect(await heYichuan.next('service_chat')).toMatchObject({
    send_type: 1,
    service: { nickname: '鼎新智算服务器专营店' },
  })

  // 何以川's number in the seed.
  expect((await chen.call('GET', 'service/customer/info', { mer_id: 3, uid: 7 })).data.user.phone).toBe('13805712086')
  // 徐朗 has never written to the shop.
  expect(await chen.call('GET', 'service/customer/info', { mer_id: 3, uid: 12 })).toMatchObject({ status: 400 })

  heYichuan.sendFrame('service_chat', { mer_id: 3, uid: 8, msn: '假的', msn_type: 1 })
  expect(await heYichuan.next()).toEqual({ status: 400, message: '您不是该店铺的客服' })
})

test('only the author can withdraw a message, within two minutes', async () => {
  const [heYichuan, lin] = [await connectAs('何以川'), await connectAs('林晚舟')]
  heYichuan.sendFrame('u_user_chat', { uuid: 8, msn: '发错了', msn_type: 1 })
  const { service_log_id } = await heYichuan.next('u_user_chat')
  // The recipient knows the id too, so the server has to compare the author. After this refusal,
  // the author can still withdraw the message.
  lin.sendFrame('u_user_chat', { uuid: 7, msn: String(service_log_id), msn_type: 100 })
  expect(await lin.next()).toEqual({ status: 400, message: '只能撤回自己发送的消息' })
  heYichuan.sendFrame('u_user_chat', { uuid: 8, msn: String(service_log_id), msn_type: 100 })
  // The frame calls the id `log_id`, though a private message has it in `service_log_id`.
  expect(await lin.next('revoke')).toEqual({ log_id: service_log_id })
  const { data } = await lin.call('GET', 'service/historyV2/0', { uuid: '7' })
  // A withdrawn message keeps its place in the history, but loses its text and changes its type to
  // 100.
  expect(data.list.at(-1)).toMatchObject({ service_log_id, msn: '', msn_type: 100 })

  heYichuan.sendFrame('group_chat', { group_id: 8, msn: '晚了', msn_type: 1 })
  const { log_id } = await heYichuan.next('group_chat')
  // Moves the server's clock instead of waiting: 130 seconds are just over the limit of 120.
  server.moveClock(130)
  heYichuan.sendFrame('group_chat', { group_id: 8, msn: String(log_id), msn_type: 100 })
  expect(await heYichuan.next()).toEqual({ status: 400, message: '超过2分钟的消息不能撤回' })
})

// Each row has the author, the fields that differ from a valid text message, and the expected tip.
test.each([
  ['顾南', { at_all: true, at_user_ids: [] }, '您没有权限@所有人'],
  ['陈屿', { at_all: true, msn_type: 3 }, '仅文字消息支持@所有人'],
  ['陈屿', { at_all: true, at_user_ids: [7] }, '@所有人不能与@指定成员同时使用'],
  ['顾南', { quote_log_id: 999_999 }, '引用消息不存在'],
  ['唐师傅数码', {}, '您已被管理员禁言'],
])("%s can't send %j to the group", async (name, fields, tip) => {
  const [author, heYichuan] = [await connectAs(name), await connectAs('何以川')]
  // Mutes user 14 in each case, but it matters only for the last row, whose message is otherwise
  // valid.
  await (await connectAs('陈屿')).call('POST', 'chat/group/mute/member', { group_id: 8, user_ids: [14] })
  // `fields` comes last, so that it can replace defaults such as `msn_type`.
  author.sendFrame('group_chat', { group_id: 8, msn: '大家好', msn_type: 1, ...fields })
  // Unlike other errors, these have a type and name the group, so `next` needs 'err_tip' to find
  // them.
  expect(await author.next('err_tip')).toEqual({ message: tip, group_id: 8 })
  expect(heYichuan.frames.filter(({ type }) => type === 'group_chat')).toEqual([])
})

test('a message that an admin deletes disappears for all members, also where it was quoted', async () => {
  const [heYichuan, chen] = [await connectAs('何以川'), await connectAs('陈屿')]
  heYichuan.sendFrame('group_chat', { group_id: 8, msn: '加微信先付定金', msn_type: 1 })
  const { log_id } = await heYichuan.next('group_chat')
  heYichuan.sendFrame('group_chat', { group_id: 8, msn: '回复', msn_type: 1, quote_log_id: log_id })
  // The reply carries the quoted text itself, so deleting the original must also change the quote.
  expect((await heYichuan.next('group_chat')).quote).toMatchObject({ plain_text: '加微信先付定金' })
  await chen.call('POST', 'chat/group/message/batch-delete', { group_id: 8, log_ids: [log_id] })
  expect(await heYichuan.next('group_message_delete')).toEqual({ group_id: 8, deleted_log_ids: [log_id] })
  const { data } = await heYichuan.call('GET', 'chat/group/message/list', { group_id: '8' })
  expect(data.list.at(-1)).toMatchObject({ msn: '回复', quote: { plain_text: '引用的消息已删除' } })
  // Searches the whole response, so that the text can't remain in a field that the test doesn't
  // know.
  expect(JSON.stringify(data)).not.toContain('加微信先付定金')
})

test('notifies removed members, who can no longer read or write in the group', async () => {
  const [gu, chen] = [await connectAs('顾南'), await connectAs('陈屿')]
  // `user_ids` is a string with commas here, whereas muting takes an array.
  const { status } = await gu.call('POST', 'chat/group/member/remove', { group_id: 8, user_ids: '12' })
  expect(status, "顾南 isn't an admin").toBe(400)
  await chen.call('POST', 'chat/group/member/remove', { group_id: 8, user_ids: '10,12' })
  expect(await gu.next('group_member_removed')).toEqual({ group_id: 8, user_id: 10, message: '你已被移出群聊' })

  gu.sendFrame('group_chat', { group_id: 8, msn: '在吗', msn_type: 1 })
  expect(await gu.next()).toEqual({ status: 400, message: '你已不在该群聊中' })
  expect(await gu.call('GET', 'chat/group/message/list', { group_id: '8' })).toMatchObject({
    status: 400,
    message: '你已不在该群聊中',
  })
  // Former members can still read the group's details, which tell them that they are no longer in
  // it. Two of the 486 members were removed.
  expect((await gu.call('GET', 'chat/group/info', { group_id: '8' })).data).toMatchObject({
    is_member: 0,
    member_count: 484, // 486 before
  })
})

test('a deleted conversation comes back with the next message', async () => {
  const [heYichuan, chen] = [await connectAs('何以川'), await connectAs('陈屿')]
  // The limit of 50 makes it unlikely that the group is missing just because it's on a later page.
  const getGroupIds = async () =>
    (await heYichuan.call('GET', 'service/lst', { limit: '50' })).data.list.map((row: JsonObject) => row.group_id)
  const { data } = await heYichuan.call('GET', 'service/del_service/8', { chat_type: '3' })
  // The frame has the same data as the HTTP response, so that other devices can remove the row
  // too.
  expect(await heYichuan.next('group_chat_list_delete')).toEqual(data)
  expect(await getGroupIds()).not.toContain(8)
  chen.sendFrame('group_chat', { group_id: 8, msn: '新到一批', msn_type: 1 })
  // The deletion covers messages up to `deleted_last_log_id`. The new message has a higher id,
  // which brings the conversation back.
  expect((await heYichuan.next('group_chat_list')).item.last_log_id).toBeGreaterThan(data.deleted_last_log_id)
  expect(await getGroupIds()).toContain(8)
})

test('marking received quotes as read increases the version of their count', async () => {
  const heYichuan = await connectAs('何以川')
  const { unread_count, version } = (await heYichuan.call('GET', 'user/notice/count')).data.supply_quote
  expect(unread_count).toBe(3) // from the seed
  // The version has to increase although the count drops from 3 to 0, as the count alone doesn't
  // show which snapshot is newer.
  expect((await heYichuan.call('POST', 'user/notice/supply-quote/read')).data.snapshot).toMatchObject({
    unread_count: 0,
    version: version + 1,
  })
})
