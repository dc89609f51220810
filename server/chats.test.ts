import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { WebSocket } from 'ws'
import { callWith } from './callWith'
import { startServer } from './index'
import type { LocalServer } from './index'
import type { Fields } from './routes'
import type { Person } from './world'

let server: LocalServer
beforeEach(async () => { server = await startServer({ quiet: true }) })
afterEach(() => server.close())

/** Connects a user. `next` waits for a frame of a type and returns its data. */
async function open(person: Person) {
  const { token } = server.world.signIn(person)
  const socket = new WebSocket(`${server.url.replace('http', 'ws')}/?type=user&token=${token}`)
  const frames: Fields[] = []
  let wake = () => {}
  socket.onmessage = ({ data }) => { frames.push(JSON.parse(String(data))); wake() }
  await new Promise((resolve) => { socket.onopen = resolve })

  return {
    frames,
    say: (type: string, data: object) => socket.send(JSON.stringify({ type, data })),
    async next(type?: string): Promise<Fields> {
      for (;;) {
        const place = frames.findIndex(frame => frame.type === type)
        if (place >= 0) {
          const [frame] = frames.splice(place, 1)
          return type ? frame!.data : frame!
        }
        await new Promise<void>((resolve) => { wake = resolve })
      }
    },
    call: callWith(server, token),
  }
}

const openAs = (name: string) => open(server.world.person(name))

test('a group message reaches everybody exactly as it was sent, and moves the conversation up', async () => {
  const [he, chen] = [await openAs('何以川'), await openAs('陈屿')]
  he.say('group_chat', { group_id: 8, msn: ' <b>好</b>', msn_type: 1, at_user_ids: [9] })

  const echo = await he.next('group_chat')
  expect(echo).toMatchObject({ group_id: 8, chat_type: 'group', msn: ' <b>好</b>', msn_type: 1, uid: 7, is_sent: 1, user: { nickname: '何以川' } })
  expect(await chen.next('group_chat')).toMatchObject({ log_id: echo.log_id, is_sent: 0, at_me: 1, group: { group_name: '华东算力现货交流群' } })
  expect((await chen.next('group_chat_list')).item).toMatchObject({ chat_type: 3, num: 1, at_me: 1, last_log_id: echo.log_id })

  const { data } = await chen.call('GET', 'service/lst')
  expect(data.list[0]).toMatchObject({ group_id: 8, last: { log_id: echo.log_id } })
  const page = await chen.call('GET', 'chat/group/message/list', { group_id: '8', limit: '3' })
  expect(page.data.list.at(-1)).toMatchObject({ log_id: echo.log_id })
})

test('a private message names its recipient on both sides; reading it lowers the count', async () => {
  const [he, xu] = [await openAs('何以川'), await openAs('徐朗')]
  const before = (await xu.call('GET', 'user/notice/count')).data.socket_count
  he.say('u_user_chat', { uuid: '12', msn: '到货了吗？', msn_type: 1 })
  const { service_user_id, ...echo } = await he.next('u_user_chat')
  expect(echo).toMatchObject({ uuid: 12, msn: '到货了吗？', user: { uid: 7 } })
  expect(await xu.next('u_user_chat')).toMatchObject({ ...echo, service_user_id })
  expect((await xu.next('chat_list')).item).toMatchObject({ service_user_id, uuid: 7, num: 1 })

  expect((await xu.call('GET', 'user/notice/count')).data.socket_count).toBe(before + 1)
  await xu.call('POST', 'user/notice/read/0', { action: 5, service_user_id })
  expect((await xu.call('GET', 'user/notice/count')).data.socket_count).toBe(before)
  expect((await xu.next('chat_list')).item.num).toBe(0) // on all their phones

  // A user with an open chat reads new messages immediately, until the connection breaks.
  xu.say('user_chat_start', { uuid: 7 })
  await xu.call('GET', 'service/historyV2/0', { uuid: '7' })
  he.say('u_user_chat', { uuid: 12, msn: '在吗？', msn_type: 1 })
  expect((await xu.next('chat_list')).item.num).toBe(0)
  server.cutSockets(12)
  await he.call('GET', 'user/notice/count')
  he.say('u_user_chat', { uuid: 12, msn: '？', msn_type: 1 })
  await he.next('u_user_chat')
  await vi.waitFor(async () => expect((await xu.call('GET', 'user/notice/count')).data.socket_count).toBe(before + 1))
})

test('what one phone shows is read, whatever the person\'s other phone opens', async () => {
  const [here, there, lin] = [await openAs('何以川'), await openAs('何以川'), await openAs('林晚舟')]
  here.say('user_chat_start', { uuid: 8 })
  there.say('user_chat_start', { uuid: 9 })
  there.say('user_chat_end', { uuid: 9 })
  await there.call('GET', 'service/lst')
  lin.say('u_user_chat', { uuid: 7, msn: '在吗？', msn_type: 1 })
  expect((await there.next('chat_list')).item.num).toBe(0)
})

test('an inquiry stays between two people, takes offers until it is withdrawn, and stays once it has one', async () => {
  const [he, lin] = [await openAs('何以川'), await openAs('林晚舟')]
  const ask = async () => {
    const { data: { message } } = await he.call('POST', 'service/supply/inquiry/create', { uuid: 8, market_category_code: 'gpu', market_product_code: 'H20', valid_days: 1 })
    return { id: message.service_log_id, post_id: JSON.parse(message.msn).post_id }
  }
  const quote = async (post_id: number) => (await lin.call('POST', 'chat/group/supply/quote/create', { post_id, price: '98000', quantity: '8', exchange_time: '3天' })).message
  const withdraw = (id: number) => he.say('u_user_chat', { uuid: 8, msn: String(id), msn_type: 100 })

  const [first, second] = [await ask(), await ask()]
  const read = async (name: string) => (await (await openAs(name)).call('GET', 'chat/group/supply/detail', { id: first.post_id })).status
  expect(await read('林晚舟')).toBe(200)
  expect(await read('顾南')).toBe(400)
  withdraw(first.id)
  await lin.next('revoke')
  expect(await quote(first.post_id)).toBe('该询价已失效')
  expect(await quote(second.post_id)).toBe('报价已提交')
  expect(await he.next('supply_quote_count')).toMatchObject({ unread_count: 4, source_type: 'legacy', post_id: second.post_id })
  withdraw(second.id)
  expect(await he.next()).toEqual({ status: 400, message: '该询价已有报价，不能撤回' })
  const { data } = await he.call('GET', 'service/historyV2/0', { uuid: '8' })
  expect(JSON.parse(data.list.at(-1).msn).quote_count).toBe(1)
})

test('a customer and the people of a shop find each other', async () => {
  const [he, chen] = [await openAs('何以川'), await openAs('陈屿')]
  he.say('send_chat', { mer_id: '3', msn: '88', msn_type: 5 })
  expect(await chen.next('send_chat')).toMatchObject({ mer_id: 3, uid: 7, send_type: 0, msn: '88' })
  chen.say('service_chat', { mer_id: 3, uid: 7, msn: '今天发货', msn_type: 1 })
  expect(await he.next('service_chat')).toMatchObject({ send_type: 1, service: { nickname: '鼎新智算服务器专营店' } })

  expect((await chen.call('GET', 'service/customer/info', { mer_id: 3, uid: 7 })).data.user.phone).toBe('13805712086')
  expect(await chen.call('GET', 'service/customer/info', { mer_id: 3, uid: 12 })).toMatchObject({ status: 400 })

  he.say('service_chat', { mer_id: 3, uid: 8, msn: '假的', msn_type: 1 })
  expect(await he.next()).toEqual({ status: 400, message: '您不是该店铺的客服' })
})

test('only the author takes a message back, and only for two minutes', async () => {
  const [he, lin] = [await openAs('何以川'), await openAs('林晚舟')]
  he.say('u_user_chat', { uuid: 8, msn: '发错了', msn_type: 1 })
  const { service_log_id } = await he.next('u_user_chat')
  lin.say('u_user_chat', { uuid: 7, msn: String(service_log_id), msn_type: 100 })
  expect(await lin.next()).toEqual({ status: 400, message: '只能撤回自己发送的消息' })
  he.say('u_user_chat', { uuid: 8, msn: String(service_log_id), msn_type: 100 })
  expect(await lin.next('revoke')).toEqual({ log_id: service_log_id })
  const { data } = await lin.call('GET', 'service/historyV2/0', { uuid: '7' })
  expect(data.list.at(-1)).toMatchObject({ service_log_id, msn: '', msn_type: 100 })

  he.say('group_chat', { group_id: 8, msn: '晚了', msn_type: 1 })
  const { log_id } = await he.next('group_chat')
  server.moveClock(130)
  he.say('group_chat', { group_id: 8, msn: String(log_id), msn_type: 100 })
  expect(await he.next()).toEqual({ status: 400, message: '超过2分钟的消息不能撤回' })
})

test.each([
  ['顾南', { at_all: true, at_user_ids: [] }, '您没有权限@所有人'],
  ['陈屿', { at_all: true, msn_type: 3 }, '仅文字消息支持@所有人'],
  ['陈屿', { at_all: true, at_user_ids: [7] }, '@所有人不能与@指定成员同时使用'],
  ['顾南', { quote_log_id: 999_999 }, '引用消息不存在'],
  ['唐师傅数码', {}, '您已被管理员禁言'],
])('%s may not send %j to the group', async (name, fields, tip) => {
  const [author, he] = [await openAs(name), await openAs('何以川')]
  await (await openAs('陈屿')).call('POST', 'chat/group/mute/member', { group_id: 8, user_ids: [14] })
  author.say('group_chat', { group_id: 8, msn: '大家好', msn_type: 1, ...fields })
  expect(await author.next('err_tip')).toBe(tip)
  expect(he.frames.filter(({ type }) => type === 'group_chat')).toEqual([])
})

test('what an admin deletes is gone for everybody, where it was answered too', async () => {
  const [he, chen] = [await openAs('何以川'), await openAs('陈屿')]
  he.say('group_chat', { group_id: 8, msn: '加微信先付定金', msn_type: 1 })
  const { log_id } = await he.next('group_chat')
  he.say('group_chat', { group_id: 8, msn: '回复', msn_type: 1, quote_log_id: log_id })
  expect((await he.next('group_chat')).quote).toMatchObject({ plain_text: '加微信先付定金' })
  await chen.call('POST', 'chat/group/message/batch-delete', { group_id: 8, log_ids: [log_id] })
  expect(await he.next('group_message_delete')).toEqual({ group_id: 8, deleted_log_ids: [log_id] })
  const { data } = await he.call('GET', 'chat/group/message/list', { group_id: '8' })
  expect(data.list.at(-1)).toMatchObject({ msn: '回复', quote: { plain_text: '引用的消息已删除' } })
  expect(JSON.stringify(data)).not.toContain('加微信先付定金')
})

test('who was removed from a group is told so, and hears, reads and writes nothing there any more', async () => {
  const [gu, chen] = [await openAs('顾南'), await openAs('陈屿')]
  expect(await gu.call('POST', 'chat/group/member/remove', { group_id: 8, user_ids: '12' })).toMatchObject({ status: 400 })
  await chen.call('POST', 'chat/group/member/remove', { group_id: 8, user_ids: '10,12' })
  expect(await gu.next('group_member_removed')).toEqual({ group_id: 8, user_id: 10, message: '你已被移出群聊' })

  gu.say('group_chat', { group_id: 8, msn: '在吗', msn_type: 1 })
  expect(await gu.next()).toEqual({ status: 400, message: '你已不在该群聊中' })
  expect(await gu.call('GET', 'chat/group/message/list', { group_id: '8' })).toMatchObject({ status: 400, message: '你已不在该群聊中' })
  expect((await gu.call('GET', 'chat/group/info', { group_id: '8' })).data).toMatchObject({ is_member: 0, member_count: 484 })
})

test('a deleted conversation comes back with the next message', async () => {
  const [he, chen] = [await openAs('何以川'), await openAs('陈屿')]
  const rows = async () => (await he.call('GET', 'service/lst', { limit: '50' })).data.list.map((row: Fields) => row.group_id)
  const { data } = await he.call('GET', 'service/del_service/8', { chat_type: '3' })
  expect(await he.next('group_chat_list_delete')).toEqual(data)
  expect(await rows()).not.toContain(8)
  chen.say('group_chat', { group_id: 8, msn: '新到一批', msn_type: 1 })
  expect((await he.next('group_chat_list')).item.last_log_id).toBeGreaterThan(data.deleted_last_log_id)
  expect(await rows()).toContain(8)
})

test('the count of received quotes falls with a newer version', async () => {
  const he = await openAs('何以川')
  const { unread_count, version } = (await he.call('GET', 'user/notice/count')).data.supply_quote
  expect(unread_count).toBe(3)
  expect((await he.call('POST', 'user/notice/supply-quote/read')).data.snapshot).toMatchObject({ unread_count: 0, version: version + 1 })
})
