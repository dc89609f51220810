import type { Locator } from '@playwright/test'
import { deliver } from '../server/deliver'
import { addressesOf } from '../server/world/addresses'
import type { App } from './app'
import { expect, test } from './app'

/**
 * Returns a function that tells which element a tap at this button's position hits once another row is the first one.
 */
async function watchPlace(app: App, rows: string, button: Locator) {
  const { x, y, width, height } = (await button.boundingBox())!
  const watcher = await app.page.evaluateHandle(([rows, x, y]) => {
    const first = document.querySelector(rows)
    const hit = new Promise<string>((resolve) => {
      const look = () => {
        if (document.querySelector(rows) === first) requestAnimationFrame(look)
        else resolve(document.elementFromPoint(x, y)?.closest('button')?.textContent ?? 'nothing')
      }
      look()
    })
    return { hit }
  }, [rows, x + width / 2, y + height / 2] as const)
  return () => watcher.evaluate(({ hit }) => hit)
}

test('where an address has just gone, a second tap deletes no other one', async ({ app, server }) => {
  const he = server.world.person('何以川')
  const addresses = addressesOf(server.world, he.uid)
  await app.isSignedInAs(he)
  await app.open('/pages/users/user_address_list/index')
  const remove = app.screen.getByRole('button', { name: '删除' }).first()
  await remove.waitFor()
  const hit = await watchPlace(app, '.record', remove)
  await app.tap(remove)
  expect(await hit()).toBe('nothing')
  await app.tap(remove) // after half a second, the button accepts taps
  await expect.poll(() => addresses.length).toBe(1)
})

test('when a conversation rises, nobody opens another one than they saw, and further down nothing moves', async ({ app, server }) => {
  const he = server.world.person('何以川')
  const write = (uid: number) => deliver(server, 'u_user_chat', server.world.privateChat(he.uid, uid), { uid, msn: '在吗', msn_type: 1 })
  await app.isSignedInAs(he)
  await app.open('/pages/chatlist/indexNew')
  const row = (name: string) => app.screen.locator('.row').getByRole('button', { name, exact: true })
  await row('沈亦辰').waitFor()
  await expect.poll(() => server.linesOf(he.uid)).toBe(1)
  const hit = await watchPlace(app, '.scroller.list .row', row('林晚舟'))
  write(13)
  expect(await hit()).toBe('nothing')

  await row('算力群').evaluate(element => element.scrollIntoView({ block: 'center' }))
  const { y } = (await row('算力群').boundingBox())!
  write(9)
  await expect(app.screen.locator('.row').first()).toContainText('陈屿')
  expect(Math.abs((await row('算力群').boundingBox())!.y - y)).toBeLessThan(1)
})
