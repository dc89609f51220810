import type { LocalServer } from '../server'
import type { App } from './app'

/** Opens the private chat of 何以川 and 陈屿, each on a phone of their own. */
export async function meet(app: App, other: App, server: LocalServer) {
  const people = [server.world.person('何以川'), server.world.person('陈屿')] as const
  const [me, peer] = people
  await app.isSignedInAs(me)
  await other.isSignedInAs(peer)
  await app.open('/pages/chat/customer_list/chat', { uuid: peer.uid })
  await other.open('/pages/chat/customer_list/chat', { uuid: me.uid })
  await app.sees('辛苦')
  await other.sees('辛苦')
  return people
}
