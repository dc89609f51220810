import { getApplicationRecordList } from '@/api/stores'
import { openPage, topPage } from '@/platform/pages'

/** Values of `status`. */
const PENDING = 0
const APPROVED = 1
const REJECTED = 2

/**
 * Opens the page for the user's latest application for a shop: the approved shop, or the list of applications. Without
 * an application, opens the form. Opens nothing for an unknown status, or if the user has left the page meanwhile.
 */
export async function openSettleIn() {
  const page = topPage()
  const [latestApplication] = (await getApplicationRecordList({ page: 1, limit: 10 })).data.list
  if (topPage() !== page) return
  if (!latestApplication) return openPage('/pages/store/settled/index')
  const { status, mer_intention_id, mer_id } = latestApplication
  if (status === APPROVED) return openPage('/pages/store/merchantDetails/index', { mer_i_id: mer_intention_id, mer_id })
  if (status === PENDING || status === REJECTED) return openPage('/pages/store/applicationRecord/index')
}
