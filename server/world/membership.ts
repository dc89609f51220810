/*
 * Keeps the purchased memberships of a world in one list, and works out which of them a user can
 * use: their own, or a seat in someone else's. Lookups go through a filter on the expiry time, so
 * an expired entry stays in the list without effect. Only freeing the seats of a deleted account
 * also covers expired entries.
 */
import type { World } from '.'
import type { MembershipCenter, MembershipRecord, MembershipSubject } from '@/api/membership'
import { countSeats, seedMemberships } from './seed/membership'
import type { Plan } from './seed/membership'
import { addMonths, formatTime } from './time'
import { worldState } from './worldState'

/** A purchased membership. The owner of an enterprise membership can assign seats to other users. */
export interface Membership {
  uid: number
  subject: MembershipSubject
  edition: Plan['edition']
  expires_at: number
  members: { uid: number; bound_at: number }[]
}

const memberships = worldState('memberships', world => seedMemberships(world.now()))

/**
 * A membership expires at the very second of `expires_at`. The result is a new array, so sorting
 * it leaves the stored list alone.
 */
const getActiveMemberships = (world: World) =>
  memberships.of(world).filter(({ expires_at }) => expires_at > world.now())

/** The user's own enterprise membership. */
export const findEnterpriseMembership = (world: World, uid: number) =>
  getActiveMemberships(world).find(membership => membership.uid === uid && membership.subject === 'enterprise')

/** Frees the seats of a deleted account. */
export function freeSeats(world: World, uid: number) {
  for (const membership of memberships.of(world))
    membership.members = membership.members.filter(member => member.uid !== uid)
}

/** All memberships and seats of the user, best first. */
const getUsableMemberships = (world: World, uid: number) =>
  getActiveMemberships(world)
    .filter(({ uid: owner, members }) => owner === uid || members.some(member => member.uid === uid))
    .sort(
      (one, other) =>
        Number(other.edition === 'flagship') - Number(one.edition === 'flagship') ||
        Number(other.uid === uid) - Number(one.uid === uid),
    )

export const hasPaidMembership = (world: World, uid: number) => getUsableMemberships(world, uid).length > 0

function roleOf(uid: number, { uid: owner, subject }: Membership) {
  if (subject === 'personal') return 'owner'
  return owner === uid ? 'enterprise_owner' : 'enterprise_member'
}

const membershipRecord = (uid: number, membership: Membership): MembershipRecord => ({
  subject_type: membership.subject,
  role: roleOf(uid, membership),
  principal_uid: membership.uid,
  plan: { edition: membership.edition, member_seat_count: countSeats(membership) },
  expires_at: formatTime(membership.expires_at),
})

export function getMembershipCenter(world: World, uid: number): MembershipCenter {
  // The first one becomes `primary`. A seat in a flagship membership therefore comes before the
  // user's own membership of a lower edition.
  const [primary, ...others] = getUsableMemberships(world, uid).map(membership => membershipRecord(uid, membership))
  if (!primary) return { status: 'free', capabilities: { can_manage_members: false } }
  return {
    status: 'active',
    primary,
    memberships: others,
    capabilities: { can_manage_members: Boolean(findEnterpriseMembership(world, uid)) },
  }
}

/** Extends the user's membership if it has the same edition. Another edition replaces it and starts today. */
export function addMembership(world: World, uid: number, { subject, edition, months }: Plan) {
  // An expired membership isn't found here, so buying again after expiry starts now, with no
  // members.
  const previous = getActiveMemberships(world).find(
    membership => membership.uid === uid && membership.subject === subject,
  )
  // With 10 days left, a month of the same edition is added after those 10 days. Another edition
  // forfeits them.
  const startsAt = previous?.edition === edition ? previous.expires_at : world.now()
  // Members keep their seats in stored order, as far as the new plan has room: of five members,
  // three seats keep the first three.
  const newMembership: Membership = {
    uid,
    subject,
    edition,
    expires_at: addMonths(startsAt, months),
    members: previous?.members.slice(0, countSeats({ subject, edition })) ?? [],
  }
  const storedMemberships = memberships.of(world)
  // Changes the stored array in place. The filtered copy is complete before `splice` removes
  // anything.
  storedMemberships.splice(
    0,
    storedMemberships.length,
    ...storedMemberships.filter(membership => membership !== previous),
    newMembership,
  )
}
