/*
 * Checks that a change whose reply was lost is judged by the member's record. Each request of the
 * API module is made to fail, while the member list comes from a variable that the test sets, so
 * the outcome depends on that record alone.
 */
import { expect, test, vi } from 'vitest'
import type { Member } from '@/domain/groups/members'
import { changeMembers } from './changeMembers'
import type { MemberChange } from './changeMembers'

/**
 * Read when the list is fetched, so each run can replace it after the mock is set up.
 */
let members: Partial<Member>[] = []
vi.mock('@/domain/groups/members', () => ({ fetchAllGroupMembers: async () => members }))
vi.mock('@/api/groups', async importOriginal => {
  const loseReply = () => Promise.reject({ unanswered: true, maybeApplied: true, message: '' })
  return Object.fromEntries(Object.keys(await importOriginal<object>()).map(name => [name, loseReply]))
})

test.each<[MemberChange, before: Partial<Member> | undefined, after: Partial<Member> | undefined]>([
  ['invite', undefined, { role: 'member' }],
  ['remove', { role: 'member' }, undefined],
  ['transfer', { role: 'admin' }, { role: 'owner' }],
  ['appoint', { role: 'member' }, { role: 'admin' }],
  ['dismiss', { role: 'admin' }, { role: 'member' }],
  ['mute', { isMuted: false }, { isMuted: true }],
  ['unmute', { isMuted: true }, { isMuted: false }],
])(
  'after a lost reply, the change "%s" counts as done only if the member\'s record shows it',
  async (change, before, after) => {
    vi.useFakeTimers()
    const run = async (record?: Partial<Member>) => {
      members = record ? [{ uid: 8, ...record }] : []
      // Turning both outcomes into a boolean here also handles a rejection that occurs while the
      // clock advances.
      const isDone = changeMembers(change, 12, [8]).then(
        () => true,
        () => false,
      )
      await vi.advanceTimersByTimeAsync(10_000)
      return isDone
    }
    expect({ before: await run(before), after: await run(after) }).toEqual({ before: false, after: true })
    vi.useRealTimers()
  },
)
