import { isRecord } from '@/domain/fields'
import type { Fields } from '@/domain/fields'
import { getFacts, isActive } from '../card'
import type { SupplyCard } from '../card'
import { codeOf, toValidity, VALIDITY } from '../choices'
import { kinds, readCardKind } from '../kinds'

/**
 * Content of a card within its link. Links that were sent once must stay readable, so the field letters are fixed.
 * Lengths are limited in characters, not in bytes.
 */
type Snapshot = { v: 1, t: string, f: Fields, u?: Fields, m?: Fields }

const cut = (text: unknown, maxLength: number) => [...String(text ?? '').trim()].slice(0, maxLength).join('')

/** Removes empty values. */
const withoutEmpty = (fields: Fields) => Object.fromEntries(Object.entries(fields).filter(([, value]) => value !== undefined && value !== '' && value !== false))

export function writeSnapshot(card: SupplyCard) {
  const { category, model, description, quantity, origin, price, tax, invoice, delivery, condition, services } = getFacts(card)
  const { valid_days: days = 0 } = card.payload
  const has = (service: 'warranty' | 'shipping') => services.some(text => codeOf('services', text) === service) ? 1 : undefined
  const snapshot: Snapshot = {
    v: 1,
    t: kinds[card.kind].aliases[0] ?? card.kind,
    f: withoutEmpty({
      c: cut(category, 40),
      m: cut(model, 80),
      e: cut(description, 80),
      q: cut(quantity, 30),
      o: cut(origin, 30),
      p: cut(price, 30),
      t: cut(tax, 24),
      i: codeOf('invoice', invoice) ?? cut(invoice, 24),
      d: codeOf('delivery', delivery) ?? cut(delivery, 24),
      n: codeOf('condition', condition) ?? cut(condition, 24),
      y: VALIDITY.find(({ value }) => value === toValidity(days))?.label,
      v: days > 0 ? days : undefined,
      w: has('warranty'),
      s: has('shipping'),
    }),
    u: withoutEmpty({ i: cut(card.publisher.id, 40), n: cut(card.publisher.publicName, 40) }),
    m: withoutEmpty({
      s: { open: 'active', closed: 'closed', over: 'expired' }[card.status],
      c: cut(card.sentAt || '', 40),
      e: cut(card.expiresAt || '', 40),
      o: card.status === 'closed' ? 1 : 0,
      x: card.status !== 'closed' && !isActive(card) ? 1 : 0,
    }),
  }
  return encode(JSON.stringify(withoutEmpty(snapshot)))
}

/** The card's content from a link; undefined for an unreadable link. */
export function readSnapshot(text: string): Fields | undefined {
  const snapshot = parse(text.trim())
  if (!isRecord(snapshot) || Number(snapshot.v) !== 1 || !isRecord(snapshot.f)) return undefined
  const { f, u, m } = snapshot
  const kind = readCardKind(snapshot.t) ?? 'inquiry'
  const [user, state] = [isRecord(u) ? u : {}, isRecord(m) ? m : {}]
  return withoutEmpty({
    msn_type: kinds.inquiry.older!.message, // older cards can't be changed, whatever their kind
    post_type: kind,
    market_category_name: f.c,
    market_product_name: f.m,
    description: f.e ?? '',
    quantity: f.q,
    source_place: f.o,
    price: f.p,
    tax_type: f.t,
    invoice_type: f.i,
    delivery_type: f.d,
    condition_type: f.n,
    valid_days: f.v,
    service_flags: [f.w && '质保', f.s && '包邮'].filter(Boolean),
    user_id: cut(user.i, 40),
    publisher: { nickname: cut(user.n, 40) },
    status: cut(state.s, 20),
    created_at: state.c,
    expires_at: state.e,
    is_closed: Number(state.o) === 1,
    is_expired: Number(state.x) === 1,
  })
}

/** Base64url, because + and / have a meaning in addresses. */
function encode(text: string) {
  const bytes = String.fromCharCode(...new TextEncoder().encode(text))
  return btoa(bytes).replaceAll('+', '-').replaceAll('/', '_').replaceAll('=', '')
}

function parse(text: string): unknown {
  if (!/^[\w-]+$/.test(text)) return undefined
  try {
    const bytes = Uint8Array.from(atob(text.replaceAll('-', '+').replaceAll('_', '/')), letter => letter.charCodeAt(0))
    return JSON.parse(new TextDecoder().decode(bytes))
  } catch {
    return undefined
  }
}
