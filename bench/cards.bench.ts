/*
 * Measures scrolling through a group chat full of supply cards while the server keeps changing
 * some of them. `publishCards` must fill the world before the app opens the chat, and its results
 * are kept so that the timer can send updates for the same messages. `measureScrolling` slows the
 * processor down itself.
 */
import type { SupplyCardPayload } from '../src/api/supply'
import type { LocalServer } from '../server'
import { cardKinds } from '../server/world/cardKinds'
import { cardPayload, supply } from '../server/world/supply'
import { test } from '../tests/app'
import { whenPainted } from './page'
import { measureScrolling } from './scrolling'

const GROUP_ID = 8

/** Writes copies of the existing cards into the group, as its newest messages. */
function publishCards({ world }: LocalServer, count: number) {
  const { entries } = supply.of(world)
  return Array.from({ length: count }, (_, index) => {
    const entry = entries[index % entries.length]!
    const card: SupplyCardPayload = { ...cardPayload(entry), card_id: 10_000 + index, entry_id: 10_000 + index }
    const { log_id } = world.addMessage(world.groups.get(GROUP_ID)!, {
      uid: entry.uid,
      msn: JSON.stringify(card),
      msn_type: cardKinds[entry.card.kind].messageType,
    })
    return { group_id: GROUP_ID, log_id, card }
  })
}

test('A group of 2,000 cards, of which 20 change each second, on a slow phone', async ({ app, server }) => {
  const messages = publishCards(server, 2000)
  const user = server.world.person('何以川')
  await app.signInAs(user)
  await app.open('/pages/chat/customer_list/chat', { isGroup: 1, groupId: GROUP_ID })
  await whenPainted(app, '[role=log]', '型号')

  let changeCount = 0
  // Changes the last 60 cards in turn.
  const changeTimer = setInterval(() => {
    // Counts 0, 1 and 59 pick the last, second last and 60th last message, and 60 starts again
    // with the last. The first update has revision 11, and each later one is higher.
    const { card, ...message } = messages.at(-1 - (changeCount++ % 60))!
    server.send(user.uid, {
      type: 'supply_card_v2_update',
      data: { ...message, card: { ...card, entry_revision: 10 + changeCount, quantity: `${changeCount}台` } },
    })
  }, 50)
  await measureScrolling(app)
  clearInterval(changeTimer)
})
