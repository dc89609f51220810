/*
 * Once a second, lets chance decide whether traders whom nobody is signed in as publish, quote or
 * close. All three steps choose from one list of active entries made at the start, so a card
 * published in this round gets its first quote in a later one at the earliest.
 */
import { createRoutes } from '../routes'
import { cardKinds } from '../world/cardKinds'
import { priceOf, productsOf } from '../world/market'
import { isActive, supply } from '../world/supply'
import { close, createCard, put } from './cards'
import { quoteOn } from './quotes'

/** Simulates the market. */
export const routes = createRoutes()

const traders = [8, 9, 10, 11, 12, 13, 14, 16, 17, 18]
/**
 * Gives undefined for an empty list, so callers check the result before they use it.
 */
const pick = <One>(all: readonly One[]) => all[Math.floor(Math.random() * all.length)]
/** True once in this many seconds on average. */
const isTime = (seconds: number) => Math.random() < 1 / seconds

/** Users whom nobody is signed in as publish cards, quote and close cards. */
routes.everySecond(({ world, send }) => {
  const watching = new Set(Array.from(world.logins.values(), ({ uid }) => uid))
  const away = traders.filter(uid => !watching.has(uid))
  const active = supply.of(world).entries.filter(entry => isActive(entry, world.now()))
  const as = (uid: number) => ({ world, send, user: world.people.get(uid)! })

  if (isTime(50)) {
    const model = pick(active.filter(({ uid }) => away.includes(uid)))
    if (model) {
      // Repeats an active card with another amount but the same unit: 12张 may become 48张.
      const content = { ...model.content, quantity: model.content.quantity.replace(/^\d+/, String(pick([2, 4, 8, 16, 24, 48, 64]))) }
      const scene = as(model.uid)
      put(scene, world.groups.get(model.group_id)!, createCard(scene, model.card.kind, content), content, 3)
    }
  }
  // Cards of signed-in users collect up to five quotes, others three. The former also get them
  // faster, about every 6 instead of 20 seconds.
  const asked = pick(active.filter(({ card, quotes }) => cardKinds[card.kind].takesQuotes && quotes.length < (watching.has(card.uid) ? 5 : 3)))
  if (asked && isTime(watching.has(asked.card.uid) ? 6 : 20)) {
    // A supplier has to be in the card's group, and neither be its publisher nor have quoted on it
    // already.
    const supplier = pick(away.filter(uid => uid !== asked.card.uid && world.groups.get(asked.group_id)!.members.has(uid) && asked.quotes.every(quote => quote.uid !== uid)))
    const product = productsOf(world).find(({ name }) => name === asked.content.model)
    if (supplier && product) {
      // From 97% to 102% of the market price: 9700 to 10200 for a product at 10000.
      const price = Math.round(priceOf(product) * (0.97 + Math.random() * 0.05))
      quoteOn(as(supplier), asked, { price, quantity: Number.parseInt(asked.content.quantity), exchange_time: pick(['1天', '3天', '5天', '一周']) })
    }
  }
  const settled = isTime(120) && pick(active.filter(({ uid, sent_at }) => away.includes(uid) && sent_at < world.now() - 6 * 3600))
  if (settled) close({ world, send }, settled)
})
