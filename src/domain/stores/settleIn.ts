import { getApplicationRecordList } from '@/api/stores'
import { openPage } from '@/platform/pages'

/** Opens the page for the state of the user's application for a shop. */
export async function openSettleIn() {
  const [first] = (await getApplicationRecordList({ page: 1, limit: 10 })).data.list
  if (!first) return openPage('/pages/store/settled/index')
  if (first.status === 1) return openPage('/pages/store/merchantDetails/index', { mer_i_id: first.mer_intention_id, mer_id: first.mer_id })
  if (first.status === 0 || first.status === 2) return openPage('/pages/store/applicationRecord/index')
}
