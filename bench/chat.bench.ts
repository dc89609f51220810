/*
 * Measures the chat pages in three ways: how soon an opened chat shows its messages and how
 * smoothly it scrolls, how fast a message gets from one phone to another, and how much memory a
 * long stream of messages leaves behind. A wait from `whenPainted` is started before the action
 * that makes the text appear and awaited after it, so that the paint can't be missed.
 */
import { sendMessage } from '../server/sendMessage'
import type { World } from '../server/world'
import { markRead } from '../server/world/chats'
import { newMember, newProfile } from '../server/world/groups'
import { expect, test } from '../tests/app'
import { measureHeap, waitUntilIdle, slowDown, tapAt, timeSinceReply, whenPainted } from './page'
import { measureScrolling } from './scrolling'
import { addRow } from './table'

const ROOM = '/pages/chat/customer_list/chat'
const MESSAGE_LIST = '[role=log]'

test('A chat of 10,000 messages, on a slow phone', async ({ app, server }) => {
  await slowDown(app)
  await app.signInAs(server.world.person('何以川'))
  await app.open('/pages/chatlist/indexNew')
  const durations: number[] = []
  for (let round = 0; round < 7; round++) {
    if (round) await app.back()
    // The previous room must be gone, or its messages would satisfy `whenPainted` at once.
    await expect(app.page.locator(MESSAGE_LIST)).toHaveCount(0)
    await app.expectText('内存硬盘行情播报')
    await waitUntilIdle(app)
    const painted = whenPainted(app, MESSAGE_LIST, '今日报价')
    await app.tap(/内存硬盘行情播报/)
    durations.push(await timeSinceReply(app, 'chat/group/message/list', painted))
  }
  addRow('from the reply to the first visible messages', durations, '400 ms')

  // Opens the room by its address. The rounds above used locators, after which the page would have
  // to handle every movement of the finger while it scrolls.
  await app.open(ROOM, { isGroup: 1, groupId: 21 })
  await whenPainted(app, MESSAGE_LIST, '今日报价')
  await measureScrolling(app)
  await measureScrolling(app, 'fast scrolling', 2)
})

test('Two users write to each other, on slow phones', async ({ app, openAnotherApp, server }) => {
  const otherApp = await openAnotherApp()
  const [user, otherUser] = [server.world.person('何以川'), server.world.person('陈屿')]
  for (const [phone, owner, recipient] of [
    [app, user, otherUser],
    [otherApp, otherUser, user],
  ] as const) {
    await slowDown(phone)
    await phone.signInAs(owner)
    await phone.open(ROOM, { uuid: recipient.uid })
    await phone.expectText('辛苦')
  }
  // The handle keeps this object alive in the page, so the time of a tap can be read after its
  // message was painted. The listener runs in the capture phase, before the app's own handlers on
  // the button.
  const lastClick = await app.page.evaluateHandle(() => {
    const click = { time: 0 }
    addEventListener(
      'click',
      ({ timeStamp }) => {
        // The paint times of both phones are in milliseconds since 1970, so the tap has to be on
        // that scale too: `timeStamp` alone counts from the page's own start.
        click.time = performance.timeOrigin + timeStamp
      },
      true,
    )
    return click
  })
  // If a message were sent before both sockets are connected, its time could include the
  // connecting.
  await Promise.all([user, otherUser].map(({ uid }) => expect.poll(() => server.countSockets(uid)).toBe(1)))
  const senderDurations: number[] = []
  const recipientDurations: number[] = []
  for (let index = 0; index < 20; index++) {
    const text = `第 ${index} 台今天发货`
    await app.screen.getByRole('textbox').fill(text)
    const button = await app.screen.getByRole('button', { name: '发送' }).boundingBox()
    const painted = [app, otherApp].map(phone => whenPainted(phone, MESSAGE_LIST, text))
    await tapAt(app, button!.x + button!.width / 2, button!.y + button!.height / 2)
    const [senderTime, recipientTime] = await Promise.all(painted)
    const { time: tapTime } = await lastClick.jsonValue()
    senderDurations.push(senderTime! - tapTime)
    recipientDurations.push(recipientTime! - tapTime)
  }
  addRow("from the tap to the message on the sender's phone", senderDurations, '50 ms')
  addRow("from the tap to the message on the recipient's phone", recipientDurations, '100 ms')
})

/** Adds groups until the user is a member of 30. */
function addGroups(world: World, uid: number) {
  const countGroups = () => [...world.groups.values()].filter(({ members }) => members.has(uid)).length
  // The count is taken again for each id and includes the groups the user had before: with 4 of
  // them, the loop adds 26.
  for (let group_id = 101; countGroups() < 30; group_id++) {
    const members = new Map([uid, 9].map(member => [member, newMember(member, 0)]))
    world.groups.set(group_id, {
      messages: [],
      members,
      profile: newProfile(members, { group_id, group_number: String(group_id), group_name: `现货群 ${group_id}` }),
    })
  }
}

test('An hour of traffic: 72,000 frames in 30 groups', async ({ app, server }) => {
  const user = server.world.person('何以川')
  addGroups(server.world, user.uid)
  const groups = [...server.world.groups.values()].filter(({ members }) => members.has(user.uid))
  await app.signInAs(user)
  await app.open('/pages/chatlist/indexNew')
  await app.tap(/内存硬盘行情播报/)
  await app.expectText('今日报价')

  // Each message causes three frames: the message, its conversation, and the unread count.
  async function sendMessages(count: number) {
    for (let index = 0; index < count; index++) {
      sendMessage(server, 'group_chat', groups[index % groups.length]!, {
        uid: 9,
        msn: `第 ${index} 台现货，含税可开专票`,
        msn_type: 1,
      })
      // After each 100 messages (index 99, 199 and so on) the loop lets the app catch up. Both
      // counts passed below are multiples of 100, so each call ends with such a pause.
      if (index % 100 < 99) continue
      // Otherwise the server would have more and more messages to count.
      for (const group of groups) markRead(group, user.uid)
      await waitUntilIdle(app)
    }
  }
  // Warms the app up with 20 messages per group, so that what it loads only once isn't counted as
  // growth.
  await sendMessages(600)
  const heapBefore = await measureHeap(app)
  await sendMessages(24_000)
  sendMessage(server, 'group_chat', server.world.groups.get(21)!, { uid: 9, msn: '今天就到这里', msn_type: 1 })
  await app.expectText('今天就到这里')
  addRow('growth of the heap', [(await measureHeap(app)) - heapBefore], '20 MB')
})
