/*
 * Stores registrations for an event and requests for rentals in the state of a world.
 * `readTextFields` turns missing fields into empty texts first, so the checks for required fields
 * only have to look for those. A user has a single registration, which a later one replaces, but
 * can have several rental requests.
 */
import type { EventRegistration, RentalRequest } from '@/api/forms'
import { createRoutes, refuse, reply } from './routes'
import type { JsonObject } from './routes'
import { worldState } from './world/worldState'

export const routes = createRoutes()

/** By user id. */
export const registrations = worldState('event registrations', () => new Map<number, EventRegistration>())
export const rentalRequests = worldState('rental requests', (): (RentalRequest & { uid: number })[] => [])

/** Cuts texts at 2000 characters, the limit of the longest field. */
const readTextFields = <Name extends string>(body: JsonObject, ...names: Name[]) =>
  Object.fromEntries(names.map(name => [name, String(body[name] ?? '').slice(0, 2000)])) as Record<Name, string>

// Public, so `user` can be missing: visitors get 0, like users who haven't registered.
routes.public.get<{ status: number }>('questionnaire/register/status', ({ world, user }) => ({
  status: user && registrations.of(world).has(user.uid) ? 1 : 0,
}))

/** Idempotent: a repeated request doesn't register the user twice. */
routes.post('questionnaire/register', ({ world, user, body }) => {
  const registration = readTextFields(
    body,
    'username',
    'sex',
    'phone',
    'email',
    'company',
    'position',
    'industry',
    'years',
    'province',
  )
  const { username, sex, phone, company, position, industry } = registration
  // `email`, `years` and `province` may stay empty.
  if (![username, sex, phone, company, position, industry].every(Boolean)) refuse('请填写完整的报名信息')
  registrations.of(world).set(user.uid, registration)
  return reply('报名成功')
})

routes.post('user/records/create', ({ world, user, body }) => {
  const request = readTextFields(body, 'real_name', 'phone', 'company', 'content')
  // `content` is optional.
  if (!request.real_name || !request.phone || !request.company) refuse('请填写完整的申请信息')
  // `request` has just the four fields read above, so a `uid` in the body can't replace the user's
  // own.
  rentalRequests.of(world).push({ uid: user.uid, ...request })
  return reply('提交成功')
})
