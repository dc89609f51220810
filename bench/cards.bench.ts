import type { SupplyCardPayload } from '../src/api/supply'
import type { LocalServer } from '../server'
import { cardKinds } from '../server/world/cardKinds'
import { cardPayload, supply } from '../server/world/supply'
import { test } from '../tests/app'
import { whenPainted } from './page'
import { tellScrolling } from './scrolling'

const GROUP = 8

/** So many cards, none older than the other messages. */
function publish({ world }: LocalServer, count: number) {
  const { entries } = supply.of(world)
  return Array.from({ length: count }, (_, place) => {
    const entry = entries[place % entries.length]!
    const card: SupplyCardPayload = { ...cardPayload(entry), card_id: 10_000 + place, entry_id: 10_000 + place }
    const { log_id } = world.write(world.groups.get(GROUP)!, { uid: entry.uid, msn: JSON.stringify(card), msn_type: cardKinds[entry.card.kind].message })
    return { group_id: GROUP, log_id, card }
  })
}

test('A group of 2,000 cards, of which 20 change each second, four times slower', async ({ app, server }) => {
  const shown = publish(server, 2000)
  const me = server.world.person('何以川')
  await app.isSignedInAs(me)
  await app.open('/pages/chat/customer_list/chat', { isGroup: 1, groupId: GROUP })
  await whenPainted(app, '[role=log]', '型号')

  let changes = 0
  const life = setInterval(() => {
    const { card, ...place } = shown.at(-1 - changes++ % 60)!
    server.send(me.uid, { type: 'supply_card_v2_update', data: { ...place, card: { ...card, entry_revision: 10 + changes, quantity: `${changes}台` } } })
  }, 50)
  await tellScrolling(app)
  clearInterval(life)
})
