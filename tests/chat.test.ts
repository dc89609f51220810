import type { App } from './app'
import { expect, test } from './app'
import { deliver } from '../server/deliver'

const room = '/pages/chat/customer_list/chat'

async function say(app: App, text: string) {
  await app.screen.getByRole('textbox').fill(text)
  await app.tap('发送')
}

test('two people see each other\'s messages at once', async ({ app, anotherApp, server }) => {
  const other = await anotherApp()
  const [me, peer] = [server.world.person('何以川'), server.world.person('陈屿')]
  await app.isSignedInAs(me)
  await other.isSignedInAs(peer)
  await app.open(room, { uuid: peer.uid })
  await other.open(room, { uuid: me.uid })
  await app.sees('辛苦')
  await other.sees('辛苦')

  await say(app, '明天上午方便验机吗')
  await other.sees('明天上午方便验机吗')
  await say(other, '方便，十点见')
  await app.sees('方便，十点见')
  await expect(app.screen.getByText('明天上午方便验机吗')).toHaveCount(1)
  await app.doesNotSee('未送达')
})

test('older messages come above, and the row being read stays where it is', async ({ app, server }) => {
  await app.isSignedInAs(server.world.person('何以川'))
  await app.open(room, { isGroup: 1, groupId: 21 })
  const rows = app.screen.getByRole('log').getByRole('listitem')
  await expect(rows).toHaveCount(20)
  await expect.poll(() => server.calls('user/notice/read/0')).toEqual([{ action: 6, group_id: 21 }])

  const letGo = server.hold('chat/group/message/list')
  await rows.first().hover()
  await app.page.mouse.wheel(0, -5000)
  await app.sees('正在加载历史消息...')
  const read = (await rows.nth(3).elementHandle())!
  const before = await read.boundingBox()
  letGo()
  await expect(rows).not.toHaveCount(20)
  expect(await read.boundingBox()).toEqual(before)
})

test('a chat that banners have opened twice is one chat', async ({ app, server }) => {
  const [me, chen, lin] = [server.world.person('何以川'), server.world.person('陈屿'), server.world.person('林晚舟')]
  const followBanner = async ({ uid }: typeof me, msn: string) => {
    deliver(server, 'u_user_chat', server.world.privateChat(me.uid, uid), { uid, msn, msn_type: 1 })
    await app.tap(new RegExp(msn))
  }
  const field = app.screen.getByRole('textbox')
  await app.isSignedInAs(me)
  await app.open(room, { uuid: chen.uid })
  await app.sees('辛苦')
  await field.fill('两台都要')
  await followBanner(lin, '合同收到了吗')
  await app.sees('在走流程了')
  await followBanner(chen, '还要不要')
  await expect(field).toHaveText('两台都要')
  await app.tap('发送')
  await expect(field).toHaveText('')

  await app.back()
  await app.sees('在走流程了')
  await app.back()
  await app.sees('两台都要')
  await expect(field).toHaveText('')
  await expect(field).toHaveCSS('height', /^(3[5-9]|4\d)/) // there is a line to write on
})
