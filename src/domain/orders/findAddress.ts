import { getAddress, getAddressList } from '@/api/addresses'
import type { Id } from '@/api/parameters'
import { isFinalRefusal } from '@/session/refusals'

/** Delivery address of an order: the requested one, otherwise the default one, otherwise any. */
export async function findAddress(id?: Id) {
  const requested = id ? await getAddress(id).catch(ignoreRefusal) : undefined
  if (requested) return requested.data
  const { list } = (await getAddressList({ page: 1, limit: 20 })).data
  return list.find(({ is_default }) => is_default) ?? list[0]
}

/** Only a missing address falls back to another one. A lost reply must not change where the goods go. */
function ignoreRefusal(error: unknown) {
  if (!isFinalRefusal(error)) throw error
}
