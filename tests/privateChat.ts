import type { LocalServer } from '../server'
import type { App } from './app'

/** Opens the private chat of 何以川 and 陈屿 on both phones. */
export async function openPrivateChat(app: App, other: App, server: LocalServer) {
  const users = [server.world.person('何以川'), server.world.person('陈屿')] as const
  const [me, peer] = users
  await app.signInAs(me)
  await other.signInAs(peer)
  await app.open('/pages/chat/customer_list/chat', { uuid: peer.uid })
  await other.open('/pages/chat/customer_list/chat', { uuid: me.uid })
  await app.expectText('辛苦')
  await other.expectText('辛苦')
  return users
}
