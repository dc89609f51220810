import { deliver } from '../server/deliver'
import type { World } from '../server/world'
import { markRead } from '../server/world/chats'
import { newMember, newProfile } from '../server/world/groups'
import { expect, test } from '../tests/app'
import { heapOf, isIdle, sinceAnswer, slowDown, tapAt, whenPainted } from './page'
import { tellScrolling } from './scrolling'
import { tell } from './table'

const ROOM = '/pages/chat/customer_list/chat'
const LOG = '[role=log]'

test('A chat of 10,000 messages, four times slower', async ({ app, server }) => {
  await slowDown(app)
  await app.isSignedInAs(server.world.person('何以川'))
  await app.open('/pages/chatlist/indexNew')
  const waits: number[] = []
  for (let time = 0; time < 7; time++) {
    if (time) await app.back()
    await expect(app.page.locator(LOG)).toHaveCount(0)
    await app.sees('内存硬盘行情播报')
    await isIdle(app)
    const painted = whenPainted(app, LOG, '今日报价')
    await app.tap(/内存硬盘行情播报/)
    waits.push(await sinceAnswer(app, 'chat/group/message/list', painted))
  }
  tell('from the answer to the first rows on the screen', waits, '400 ms')

  await app.open(ROOM, { isGroup: 1, groupId: 21 })
  await whenPainted(app, LOG, '今日报价')
  await tellScrolling(app)
  await tellScrolling(app, 'it is flung', 2)
})

test('Two people write to each other, four times slower', async ({ app, anotherApp, server }) => {
  const other = await anotherApp()
  const [me, peer] = [server.world.person('何以川'), server.world.person('陈屿')]
  for (const [phone, person, to] of [[app, me, peer], [other, peer, me]] as const) {
    await slowDown(phone)
    await phone.isSignedInAs(person)
    await phone.open(ROOM, { uuid: to.uid })
    await phone.sees('辛苦')
  }
  const tapped = await app.page.evaluateHandle(() => {
    const last = { at: 0 }
    addEventListener('click', ({ timeStamp }) => { last.at = performance.timeOrigin + timeStamp }, true)
    return last
  })
  await Promise.all([me, peer].map(({ uid }) => expect.poll(() => server.linesOf(uid)).toBe(1)))
  const [own, others]: [number[], number[]] = [[], []]
  for (let time = 0; time < 20; time++) {
    const text = `第 ${time} 台今天发货`
    await app.screen.getByRole('textbox').fill(text)
    const button = await app.screen.getByRole('button', { name: '发送' }).boundingBox()
    const painted = [app, other].map(phone => whenPainted(phone, LOG, text))
    await tapAt(app, button!.x + button!.width / 2, button!.y + button!.height / 2)
    const [here, there] = await Promise.all(painted)
    const { at } = await tapped.jsonValue()
    own.push(here! - at)
    others.push(there! - at)
  }
  tell('from sending to one\'s own row', own, '50 ms')
  tell('from sending to the other\'s screen', others, '100 ms')
})

/** So many that the person is in 30. */
function addGroups(world: World, uid: number) {
  for (let group_id = 101; [...world.groups.values()].filter(({ members }) => members.has(uid)).length < 30; group_id++) {
    const members = new Map([uid, 9].map(member => [member, newMember(member, 0)]))
    world.groups.set(group_id, { messages: [], members, profile: newProfile(members, { group_id, group_number: String(group_id), group_name: `现货群 ${group_id}` }) })
  }
}

test('An hour of traffic: 72,000 frames over 30 groups', async ({ app, server }) => {
  const me = server.world.person('何以川')
  addGroups(server.world, me.uid)
  const chats = [...server.world.groups.values()].filter(({ members }) => members.has(me.uid))
  await app.isSignedInAs(me)
  await app.open('/pages/chatlist/indexNew')
  await app.tap(/内存硬盘行情播报/)
  await app.sees('今日报价')

  // Each message comes in three frames: itself, its conversation, and that something is unread.
  async function play(messages: number) {
    for (let message = 0; message < messages; message++) {
      deliver(server, 'group_chat', chats[message % chats.length]!, { uid: 9, msn: `第 ${message} 台现货，含税可开专票`, msn_type: 1 })
      if (message % 100 < 99) continue
      for (const chat of chats) markRead(chat, me.uid) // elsewhere, or the server has ever more to count
      await isIdle(app)
    }
  }
  await play(600)
  const before = await heapOf(app)
  await play(24_000)
  deliver(server, 'group_chat', server.world.groups.get(21)!, { uid: 9, msn: '今天就到这里', msn_type: 1 })
  await app.sees('今天就到这里')
  tell('more heap', [await heapOf(app) - before], '20 MB')
})
