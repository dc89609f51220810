/*
 * Builds a fixed set of shop applications, covering each review state for one user. Times are
 * calculated from the world's clock, so the applications keep their age whenever the world is
 * created. The rows are written without ids, which are added at the end from their positions.
 */
import type { World } from '..'
import type { MerchantApplication } from '../applications'
import { getTimeDaysAgo } from '../time'

/**
 * Turns bare names into image paths: `document-licence` becomes `/art/document-licence.svg`.
 */
const art = (...names: string[]) => names.map(name => `/art/${name}.svg`)

/**
 * One application of 何以川 in each state, and the approved ones of two other shop owners. `status` 0: under review,
 * 1: approved, 2: refused. `mer_id` 0: no shop yet. `mer_type_id` 1: a person, 2: a company. `getTimeDaysAgo` takes
 * days ago, hour and minute.
 */
export function seedMerchantApplications(world: World): MerchantApplication[] {
  // Read once, so that all rows count their days from the same moment.
  const now = world.now()
  const demoUser = { uid: 7, name: '何以川', card_id: '330106199208150037', phone: '13805712086' }
  // Keep the rows newest first, because the ids depend on it. Only the refused one has a
  // `fail_msg`.
  const rows: Omit<MerchantApplication, 'mer_intention_id'>[] = [
    {
      ...demoUser,
      mer_id: 0,
      status: 0,
      mer_name: '以川网络设备店',
      merchant_category_id: 3,
      mer_type_id: 2,
      images: art('document-licence', 'document-permit'),
      fail_msg: '',
      created_at: getTimeDaysAgo(now, 1, 9, 32),
    },
    {
      ...demoUser,
      mer_id: 0,
      status: 2,
      mer_name: '以川内存硬盘回收',
      merchant_category_id: 5,
      mer_type_id: 1,
      images: art('document-licence'),
      fail_msg: '营业执照照片四角不完整，请重新拍摄后提交。',
      created_at: getTimeDaysAgo(now, 24, 15, 8),
    },
    {
      ...demoUser,
      mer_id: 7,
      status: 1,
      mer_name: '以川智算服务器专营店',
      merchant_category_id: 1,
      mer_type_id: 2,
      images: art('document-licence', 'document-permit'),
      fail_msg: '',
      created_at: getTimeDaysAgo(now, 475, 10, 20),
    },
    {
      uid: 14,
      name: '唐志明',
      card_id: '440304198303120419',
      phone: '13692250167',
      mer_id: 5,
      status: 1,
      mer_name: '唐师傅数码',
      merchant_category_id: 2,
      mer_type_id: 1,
      images: [],
      fail_msg: '',
      created_at: getTimeDaysAgo(now, 880, 14, 6),
    },
    {
      uid: 9,
      name: '陈屿',
      card_id: '310114198906071218',
      phone: '13621780394',
      mer_id: 3,
      status: 1,
      mer_name: '鼎新智算服务器专营店',
      merchant_category_id: 1,
      mer_type_id: 2,
      images: art('document-licence', 'document-permit'),
      fail_msg: '',
      created_at: getTimeDaysAgo(now, 1130, 11, 40),
    },
  ]
  // Counts down, so the newest of the five rows gets id 5 and the oldest 1, as if they had been
  // submitted in that order.
  return rows.map((row, index) => ({ mer_intention_id: rows.length - index, ...row }))
}
