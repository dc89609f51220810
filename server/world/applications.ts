import type { World } from '.'
import type { MerchantIntention } from '@/api/stores'
import { seedMerchantApplications } from './seed/merchantApplications'
import { newShop, shopsOf } from './shops'
import { worldState } from './worldState'

/** An application to open a shop. */
export interface MerchantApplication extends Omit<MerchantIntention, 'login_url'> {
  mer_intention_id: number
  uid: number
  created_at: number
}

export const merchantCategories = [
  '服务器与算力设备',
  '内存与存储',
  '网络与机房配套',
  '显卡与整机配件',
  '产业链配套服务',
].map((category_name, index) => ({ merchant_category_id: index + 1, category_name }))

export const applicantTypes = ['个人入驻', '企业入驻'].map((type_name, index) => ({
  mer_type_id: index + 1,
  type_name,
}))

/** Newest first. */
export const applicationsOf = worldState('merchant applications', seedMerchantApplications).of

/** Creates the shop. The applicant becomes its owner and customer service agent. */
export function approveApplication(world: World, application: MerchantApplication) {
  const { uid, mer_name, phone, mer_type_id, merchant_category_id, images } = application
  const mer_id = Math.max(...world.merchants.keys()) + 1
  world.merchants.set(mer_id, { mer_id, mer_name, mer_avatar: '', staff: [uid] })
  shopsOf(world).set(
    mer_id,
    newShop({
      mer_id,
      owner: uid,
      created_at: world.now(),
      type_id: mer_type_id === 2 ? 2 : 1, // 2: company
      merchant_category_id,
      service_phone: phone,
      certificates: images,
    }),
  )
  const APPROVED = 1
  Object.assign(application, { status: APPROVED, mer_id, fail_msg: '' })
}
