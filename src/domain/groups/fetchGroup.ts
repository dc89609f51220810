import { getGroupDetail } from '@/api/groups'
import type { Id } from '@/api/parameters'
import { readGroup } from './group'

/** The group with this id. An address could call it anything: what is shown or done about it goes by its record. */
export const fetchGroup = async (id?: Id) => readGroup((await getGroupDetail(id)).data)
