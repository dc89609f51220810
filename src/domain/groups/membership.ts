import { readFlag, recordOf, valuesOf } from '@/domain/fields'
import type { Fields } from '@/domain/fields'

/** Under which names a group's record tells about the person who looks at it. */
export const ownPlaces = ['member_info', 'current_member', 'my_member']

const statusOf = (member: Fields) => String(valuesOf(member, 'status', 'member_status').find(Boolean)).toLowerCase()

const says = (flag: boolean, record: Fields, ...names: string[]) => valuesOf(record, ...names).some(value => readFlag(value) === flag)

/** Whether a group's record tells that somebody has put the person out. Not every server does. */
export function wasRemoved(record: Fields) {
  const member = recordOf(record, ...ownPlaces)
  return ['removed', 'deleted', 'kicked', 'disabled'].includes(statusOf(member)) || says(true, member, 'is_removed', 'removed')
}

/** Whether a group's record tells that the person who looks at it is no member. */
export function isOutside(record: Fields) {
  const member = recordOf(record, ...ownPlaces)
  return says(false, record, 'is_member', 'in_group')
    || (ownPlaces.some(name => record[name] === null) && !Object.keys(member).length)
    || wasRemoved(record)
    || ['left', 'quit'].includes(statusOf(member))
    || says(false, member, 'is_member', 'in_group')
}

/** Only what plainly says yes. */
export const isConfirmedGroupMember = (value: unknown) => value === true || value === 1 || value === '1'
