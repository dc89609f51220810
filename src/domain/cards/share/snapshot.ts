import { isRecord } from '@/domain/fields'
import type { Fields } from '@/domain/fields'
import { getFacts, isActive } from '../card'
import type { SupplyCard } from '../card'
import { codeOf, toValidity, VALIDITY_OPTIONS } from '../choices'
import { kinds, readCardKind } from '../kinds'

/**
 * Content of a card within its link: version, type, facts, user and metadata. Links that were sent once must stay
 * readable, so the letters are fixed; `readSnapshot` shows their meaning. Lengths are limited in characters, not in
 * bytes.
 */
type Snapshot = { v: 1; t: string; f: Fields; u?: Fields; m?: Fields }

const truncate = (text: unknown, maxLength: number) => [...String(text ?? '').trim()].slice(0, maxLength).join('')

/** Removes missing values, empty texts and `false`, but not 0. */
const withoutEmpty = (fields: Fields) =>
  Object.fromEntries(
    Object.entries(fields).filter(([, value]) => value !== undefined && value !== '' && value !== false),
  )

export function writeSnapshot(card: SupplyCard) {
  const { category, model, description, quantity, origin, price, tax, invoice, delivery, condition, services } =
    getFacts(card)
  const { valid_days: days = 0 } = card.payload
  const hasService = (service: 'warranty' | 'shipping') =>
    services.some(text => codeOf('services', text) === service) ? 1 : undefined
  const snapshot: Snapshot = {
    v: 1,
    t: kinds[card.kind].aliases[0] ?? card.kind, // links name a purchase `demand`
    f: withoutEmpty({
      c: truncate(category, 40),
      m: truncate(model, 80),
      e: truncate(description, 80),
      q: truncate(quantity, 30),
      o: truncate(origin, 30),
      p: truncate(price, 30),
      t: truncate(tax, 24),
      i: codeOf('invoice', invoice) ?? truncate(invoice, 24),
      d: codeOf('delivery', delivery) ?? truncate(delivery, 24),
      n: codeOf('condition', condition) ?? truncate(condition, 24),
      // The validity as a text; `readSnapshot` reads only the days in `v`.
      y: VALIDITY_OPTIONS.find(({ value }) => value === toValidity(days))?.label,
      v: days > 0 ? days : undefined,
      w: hasService('warranty'),
      s: hasService('shipping'),
    }),
    u: withoutEmpty({ i: truncate(card.publisher.id, 40), n: truncate(card.publisher.publicName, 40) }),
    m: withoutEmpty({
      s: { open: 'active', closed: 'closed', expired: 'expired' }[card.status],
      c: truncate(card.sentAt || '', 40),
      e: truncate(card.expiresAt || '', 40),
      o: card.status === 'closed' ? 1 : 0,
      x: card.status !== 'closed' && !isActive(card) ? 1 : 0,
    }),
  }
  return encodeBase64Url(JSON.stringify(withoutEmpty(snapshot)))
}

/** The card's content from a link; undefined for an unreadable link. */
export function readSnapshot(text: string): Fields | undefined {
  const snapshot = parseBase64Url(text.trim())
  if (!isRecord(snapshot) || Number(snapshot.v) !== 1 || !isRecord(snapshot.f)) return undefined
  const { t: type, f: facts } = snapshot
  const kind = readCardKind(type) ?? 'inquiry'
  const user = isRecord(snapshot.u) ? snapshot.u : {}
  const metadata = isRecord(snapshot.m) ? snapshot.m : {}
  return withoutEmpty({
    // Makes it a legacy card, which can't be changed; `post_type` says its kind.
    msn_type: kinds.inquiry.legacy!.messageType,
    post_type: kind,
    market_category_name: facts.c,
    market_product_name: facts.m,
    description: facts.e ?? '',
    quantity: facts.q,
    source_place: facts.o,
    price: facts.p,
    tax_type: facts.t,
    invoice_type: facts.i,
    delivery_type: facts.d,
    condition_type: facts.n,
    valid_days: facts.v,
    service_flags: [facts.w && '质保', facts.s && '包邮'].filter(Boolean),
    user_id: truncate(user.i, 40),
    publisher: { nickname: truncate(user.n, 40) },
    status: truncate(metadata.s, 20),
    created_at: metadata.c,
    expires_at: metadata.e,
    is_closed: Number(metadata.o) === 1,
    is_expired: Number(metadata.x) === 1,
  })
}

/** Base64url, because + and / have a meaning in URLs. */
function encodeBase64Url(text: string) {
  const bytes = String.fromCharCode(...new TextEncoder().encode(text))
  return btoa(bytes).replaceAll('+', '-').replaceAll('/', '_').replaceAll('=', '')
}

function parseBase64Url(text: string): unknown {
  if (!/^[\w-]+$/.test(text)) return undefined
  try {
    const bytes = Uint8Array.from(atob(text.replaceAll('-', '+').replaceAll('_', '/')), letter => letter.charCodeAt(0))
    return JSON.parse(new TextDecoder().decode(bytes))
  } catch {
    return undefined
  }
}
