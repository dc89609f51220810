import { getAddress, getAddressList } from '@/api/addresses'
import type { Id } from '@/api/parameters'
import { isRefusal } from '@/session/errors'

/** Where an order goes: to the address that was asked for, else to the usual one, else to any. */
export async function findAddress(id?: Id) {
  const asked = id ? await getAddress(id).catch(unlessGone) : undefined
  if (asked) return asked.data
  const { list } = (await getAddressList({ page: 1, limit: 20 })).data
  return list.find(({ is_default }) => is_default) ?? list[0]
}

/** A lost answer mustn't send the goods somewhere else. */
function unlessGone(error: unknown) {
  if (!isRefusal(error)) throw error
}
