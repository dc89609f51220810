import { createRoutes } from '../routes'
import { cardKinds } from '../world/cardKinds'
import { priceOf, productsOf } from '../world/market'
import { isActive, supply } from '../world/supply'
import { closeEntry, createCard, publishEntry } from './cards'
import { quoteEntry } from './quotes'

export const routes = createRoutes()

/** Ids of users in the seed data. */
const traders = [8, 9, 10, 11, 12, 13, 14, 16, 17, 18]
const pick = <One>(all: readonly One[]) => all[Math.floor(Math.random() * all.length)]
const VALID_DAYS = 3
/** True once in this many seconds on average. */
const happensEvery = (seconds: number) => Math.random() < 1 / seconds

/** Simulates trading: users without a signed-in device publish, quote and close cards. */
routes.everySecond(({ world, send }) => {
  const signedInUids = new Set(Array.from(world.logins.values(), ({ uid }) => uid))
  const simulatedUids = traders.filter(uid => !signedInUids.has(uid))
  const activeEntries = supply.of(world).entries.filter(entry => isActive(entry, world.now()))
  const createContext = (uid: number) => ({ world, send, user: world.people.get(uid)! })

  // An entry's `uid` is whoever published or forwarded it, and its card's `uid` is the owner.

  // Publishes a card again with another quantity.
  if (happensEvery(50)) {
    const template = pick(activeEntries.filter(({ uid }) => simulatedUids.includes(uid)))
    if (template) {
      const content = {
        ...template.content,
        quantity: template.content.quantity.replace(/^\d+/, String(pick([2, 4, 8, 16, 24, 48, 64]))),
      }
      const context = createContext(template.uid)
      publishEntry(
        context,
        world.groups.get(template.group_id)!,
        createCard(context, template.card.kind, content),
        content,
        VALID_DAYS,
      )
    }
  }
  // Signed-in users get more quotes, and sooner.
  const inquiry = pick(
    activeEntries.filter(
      ({ card, quotes }) => cardKinds[card.kind].takesQuotes && quotes.length < (signedInUids.has(card.uid) ? 5 : 3),
    ),
  )
  if (inquiry && happensEvery(signedInUids.has(inquiry.card.uid) ? 6 : 20)) {
    const { members } = world.groups.get(inquiry.group_id)!
    const supplier = pick(
      simulatedUids.filter(
        uid => uid !== inquiry.card.uid && members.has(uid) && inquiry.quotes.every(quote => quote.uid !== uid),
      ),
    )
    const product = productsOf(world).find(({ name }) => name === inquiry.content.model)
    if (supplier && product) {
      // From 3% below the market's price to 2% above.
      const price = Math.round(priceOf(product) * (0.97 + Math.random() * 0.05))
      quoteEntry(createContext(supplier), inquiry, {
        price,
        quantity: Number.parseInt(inquiry.content.quantity),
        exchange_time: pick(['1天', '3天', '5天', '一周']),
      })
    }
  }
  // Only cards that are more than six hours old are closed.
  const closableEntries = activeEntries.filter(
    ({ uid, sent_at }) => simulatedUids.includes(uid) && sent_at < world.now() - 6 * 3600,
  )
  const entryToClose = happensEvery(120) && pick(closableEntries)
  if (entryToClose) closeEntry({ world, send }, entryToClose)
})
