import { getApplicationRecordList } from '@/api/stores'
import { openPage } from '@/platform/pages'

/** Values of `status`. */
const PENDING = 0
const APPROVED = 1
const REJECTED = 2

/**
 * Opens the page for the user's latest application for a shop: the approved shop, or the list of applications. Without an
 * application, opens the form. For an unknown status, opens nothing.
 */
export async function openSettleIn() {
  const [latestApplication] = (await getApplicationRecordList({ page: 1, limit: 10 })).data.list
  if (!latestApplication) return openPage('/pages/store/settled/index')
  const { status, mer_intention_id, mer_id } = latestApplication
  if (status === APPROVED) return openPage('/pages/store/merchantDetails/index', { mer_i_id: mer_intention_id, mer_id })
  if (status === PENDING || status === REJECTED) return openPage('/pages/store/applicationRecord/index')
}
