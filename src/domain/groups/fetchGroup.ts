import { getGroupDetail } from '@/api/groups'
import type { Id } from '@/api/parameters'
import { readGroup } from './group'

/** Loads a group. Don't show the group's name from a page's query instead: anyone can write it. */
export const fetchGroup = async (id?: Id) => readGroup((await getGroupDetail(id)).data)
