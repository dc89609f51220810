import { SITE_HOST } from '@/session/externalUrl'

/** The operator of the app, with their contacts. */
export const company = {
  name: import.meta.env.VITE_COMPANY_NAME,
  licences: import.meta.env.VITE_COMPANY_LICENCES,
  servicePhone: import.meta.env.VITE_SERVICE_PHONE,
  businessPhone: import.meta.env.VITE_BUSINESS_PHONE,
  businessContact: import.meta.env.VITE_BUSINESS_CONTACT,
  email: import.meta.env.VITE_COMPANY_EMAIL,
}

/** The pages of the company's website. */
export const site = {
  home: `https://${SITE_HOST}/`,
  /** The website for users without the app. The mini program's QR code leads there, too. */
  mobile: `https://${SITE_HOST}/mobile/`,
  downloads: `https://${SITE_HOST}/download/`,
}
