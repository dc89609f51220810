import { SITE_HOST } from '@/session/externalUrl'

/** Who runs the app, and how they are reached. */
export const company = {
  name: 'Orvane（杭州）科技有限公司',
  licences: '浙ICP备00000000号　增值电信业务经营许可证 浙B2-00000000',
  servicePhone: '13805712086',
  businessPhone: '13805712096',
  businessContact: '沈经理',
  email: 'biz@orvane.example',
}

export const site = {
  home: `https://${SITE_HOST}/`,
  /** Where people without the app publish what they need, and where the mini program begins. */
  mobile: `https://${SITE_HOST}/mobile/`,
  downloads: `https://${SITE_HOST}/download/`,
}
