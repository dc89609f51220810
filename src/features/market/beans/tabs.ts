import { buildUrl } from '@/platform/pages'

/** Two accounts of the same beans: all that changed them, and what was bought. */
export const beanTabs = [
  { label: '算力豆明细', url: buildUrl('/pages/user/compute-beans-logs/index') },
  { label: '充值明细', url: buildUrl('/pages/user/compute-beans-orders/index') },
]
