import { SITE_HOST } from '@/session/externalUrl'

/** Who runs the app, and how they are reached. */
export const company = {
  name: import.meta.env.VITE_COMPANY_NAME,
  licences: import.meta.env.VITE_COMPANY_LICENCES,
  servicePhone: import.meta.env.VITE_SERVICE_PHONE,
  businessPhone: import.meta.env.VITE_BUSINESS_PHONE,
  businessContact: import.meta.env.VITE_BUSINESS_CONTACT,
  email: import.meta.env.VITE_COMPANY_EMAIL,
}

export const site = {
  home: `https://${SITE_HOST}/`,
  /** Where people without the app publish what they need, and where the mini program begins. */
  mobile: `https://${SITE_HOST}/mobile/`,
  downloads: `https://${SITE_HOST}/download/`,
}
