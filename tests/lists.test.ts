import type { Locator } from '@playwright/test'
import { sendMessage } from '../server/sendMessage'
import { addressesOf } from '../server/world/addresses'
import { expect, test } from './app'
import type { App } from './app'

/**
 * Watches the list until another row is the first one. The returned function waits for that, and resolves with the text
 * of the button that a tap at this button's old position would hit then, or with "nothing".
 */
async function watchTapTarget(app: App, rows: string, button: Locator) {
  const { x, y, width, height } = (await button.boundingBox())!
  const watcher = await app.page.evaluateHandle(
    ([rows, x, y]) => {
      const first = document.querySelector(rows)
      const target = new Promise<string>(resolve => {
        const check = () => {
          if (document.querySelector(rows) === first) requestAnimationFrame(check)
          else resolve(document.elementFromPoint(x, y)?.closest('button')?.textContent ?? 'nothing')
        }
        check()
      })
      return { target }
    },
    [rows, x + width / 2, y + height / 2] as const,
  )
  return () => watcher.evaluate(({ target }) => target)
}

test('a double tap on 删除 deletes only one address', async ({ app, server }) => {
  const he = server.world.person('何以川')
  const addresses = addressesOf(server.world, he.uid)
  await app.signInAs(he)
  await app.open('/pages/users/user_address_list/index')
  const remove = app.screen.getByRole('button', { name: '删除' }).first()
  await remove.waitFor()
  const getTapTarget = await watchTapTarget(app, '.record', remove)
  await app.tap(remove)
  expect(await getTapTarget()).toBe('nothing')
  await app.tap(remove) // after half a second, the button accepts taps
  await expect.poll(() => addresses.length).toBe(1)
})

test("in a scrolled list, a second tap doesn't delete the row that has moved to this position", async ({
  app,
  server,
}) => {
  const he = server.world.person('何以川')
  const addresses = addressesOf(server.world, he.uid)
  const [address] = addresses
  addresses.push(
    ...Array.from({ length: 12 }, (_, index) => ({ ...address!, address_id: 9000 + index, is_default: 0 as const })),
  )
  await app.signInAs(he)
  await app.open('/pages/users/user_address_list/index')
  const row = app.screen.locator('.record').nth(5)
  await row.evaluate(element => element.scrollIntoView())
  const { x, y, width, height } = (await row.getByRole('button', { name: '删除' }).boundingBox())!
  const tap = () => app.page.touchscreen.tap(x + width / 2, y + height / 2)
  const count = addresses.length
  await tap()
  await expect(app.screen.locator('.record')).toHaveCount(count - 1)
  await tap()
  await app.page.waitForTimeout(700)
  expect(addresses.length).toBe(count - 1)
  await tap()
  await expect.poll(() => addresses.length).toBe(count - 2)
})

test('a scrolled member list keeps its position when members leave', async ({ app, server }) => {
  const he = server.world.person('何以川')
  const { members } = server.world.findGroup({ group_id: 8 })!
  await app.signInAs(he)
  await app.open('/pages/chat/group_chat/group_member_list', { groupId: '8' })
  await app.expectText(`${members.size}人`)
  await expect.poll(() => server.countSockets(he.uid)).toBe(1)
  await app.page.mouse.move(200, 400)
  await app.page.mouse.wheel(0, 6000)
  const getRowPosition = () =>
    app.page.evaluate(() => {
      const row = document.elementFromPoint(200, 400)?.closest('.ui-pick')
      return row && `${row.textContent} ${Math.round(row.getBoundingClientRect().top)}`
    })
  await expect.poll(getRowPosition).toBeTruthy()
  await app.page.waitForTimeout(300)
  const positionBefore = await getRowPosition()
  for (const { uid } of [...members.values()]
    .filter(({ role, uid }) => role === 'member' && uid !== he.uid)
    .slice(0, 3))
    members.delete(uid)
  server.send(he.uid, { type: 'group_update', data: { group_id: 8 } })
  await app.expectText(`${members.size}人`)
  await expect.poll(getRowPosition).toBe(positionBefore)
})

test('when a conversation moves to the top, taps on moved rows are ignored, and a scrolled list keeps its position', async ({
  app,
  server,
}) => {
  const he = server.world.person('何以川')
  const receiveMessageFrom = (uid: number) =>
    sendMessage(server, 'u_user_chat', server.world.privateChat(he.uid, uid), { uid, msn: '在吗', msn_type: 1 })
  await app.signInAs(he)
  await app.open('/pages/chatlist/indexNew')
  const row = (name: string) => app.screen.locator('.row').getByRole('button', { name, exact: true })
  await row('沈亦辰').waitFor()
  await expect.poll(() => server.countSockets(he.uid)).toBe(1)
  const getTapTarget = await watchTapTarget(app, '.scroller.list .row', row('林晚舟'))
  receiveMessageFrom(13)
  expect(await getTapTarget()).toBe('nothing')

  await row('算力群').evaluate(element => element.scrollIntoView({ block: 'center' }))
  const { y } = (await row('算力群').boundingBox())!
  receiveMessageFrom(9)
  await expect(app.screen.locator('.row').first()).toContainText('陈屿')
  expect(Math.abs((await row('算力群').boundingBox())!.y - y)).toBeLessThan(1)
})
