import { getGroupDetail } from '@/api/groups'
import type { Id } from '@/api/parameters'
import { readGroup } from './group'

/** Loads a group. Use this instead of the name in an address, which anyone can change. */
export const fetchGroup = async (id?: Id) => readGroup((await getGroupDetail(id)).data)
