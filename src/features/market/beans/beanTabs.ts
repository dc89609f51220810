import { buildUrl } from '@/platform/pages'

/** Tabs of the two lists: all changes of the balance, and the purchases. */
export const beanTabs = [
  { label: '算力豆明细', url: buildUrl('/pages/user/compute-beans-logs/index') },
  { label: '充值明细', url: buildUrl('/pages/user/compute-beans-orders/index') },
]
