import { readFlag, recordOf, valuesOf } from '@/domain/messages/fields'
import type { Fields } from '@/domain/messages/fields'

const over = ['removed', 'deleted', 'left', 'quit', 'kicked', 'disabled']

const says = (flag: boolean, record: Fields, ...names: string[]) => valuesOf(record, ...names).some(value => readFlag(value) === flag)

/** Whether a group's record tells that the person who looks at it is no member. */
export function isOutside(record: Fields) {
  const places = ['member_info', 'current_member', 'my_member']
  const member = recordOf(record, ...places)
  return says(false, record, 'is_member', 'in_group')
    || (places.some(name => record[name] === null) && !Object.keys(member).length)
    || over.includes(String(valuesOf(member, 'status', 'member_status').find(Boolean)).toLowerCase())
    || says(true, member, 'is_removed', 'removed')
    || says(false, member, 'is_member', 'in_group')
}
