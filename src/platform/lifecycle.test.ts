// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { startLifecycle, takeLaunchArguments } from './lifecycle'
import { emitPluginEvent } from './simulatedPhone'

const LINK = await vi.hoisted(async () => {
  const url = 'orvapp://open/pages/goods_details/index?id=3'
  const { simulatePhone } = await import('./simulatedPhone')
  simulatePhone('ios', { App: { getLaunchUrl: () => ({ url }) } })
  return url
})

test('each link is opened once, without delay', async () => {
  const openedLinks: unknown[] = []
  const openLink = () => openedLinks.push(takeLaunchArguments())
  await startLifecycle({ launch() {}, show: openLink, hide() {}, exit() {}, openLink })
  await vi.waitFor(() => expect(openedLinks).toEqual([LINK]))
  openedLinks.length = 0

  const open = (url: string) => emitPluginEvent('App', 'appUrlOpen', { url })
  const setForeground = (isActive: boolean) => emitPluginEvent('App', isActive ? 'resume' : 'pause')
  open(LINK) // iPhones report the link that started the app a second time
  setForeground(false)
  setForeground(true)
  expect(openedLinks.splice(0)).toEqual([undefined]) // the app came to the foreground without a new link

  open('orvapp://open/pages/user/index')
  expect(openedLinks.splice(0)).toEqual(['orvapp://open/pages/user/index'])

  setForeground(false)
  open(LINK) // after a time in the background, the same link is a new one
  setForeground(true)
  expect(openedLinks).toEqual([LINK])
})
