// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { startLifecycle, takeLaunchArguments } from './lifecycle'
import { tellFromPhone } from './simulatedPhone'

const LINK = await vi.hoisted(async () => {
  const url = 'orvapp://open/pages/goods_details/index?id=3'
  const { simulatePhone } = await import('./simulatedPhone')
  simulatePhone('ios', { App: { getLaunchUrl: () => ({ url }) } })
  return url
})

test('each link is followed once, and at once', async () => {
  const followed: unknown[] = []
  const follow = () => followed.push(takeLaunchArguments())
  await startLifecycle({ launch() {}, show: follow, hide() {}, exit() {}, follow })
  await vi.waitFor(() => expect(followed).toEqual([LINK]))

  const open = (url: string) => tellFromPhone('App', 'appUrlOpen', { url })
  const bring = (isActive: boolean) => tellFromPhone('App', isActive ? 'resume' : 'pause')
  open(LINK) // iPhones report the link that started the app again
  bring(false)
  bring(true)
  expect(followed.splice(0)).toEqual([LINK, undefined])

  open('orvapp://open/pages/user/index')
  expect(followed.splice(0)).toEqual(['orvapp://open/pages/user/index'])

  bring(false)
  open(LINK)
  bring(true)
  expect(followed).toEqual([LINK])
})
