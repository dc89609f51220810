import { buildUrl } from '@/platform/pages'

/** The two lists of the account: all changes, and the purchases. */
export const beanTabs = [
  { label: '算力豆明细', url: buildUrl('/pages/user/compute-beans-logs/index') },
  { label: '充值明细', url: buildUrl('/pages/user/compute-beans-orders/index') },
]
