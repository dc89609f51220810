import { openSettleIn } from '@/domain/stores/openSettleIn'
import { copyWithToast } from '@/platform/copyWithToast'
import { openPage } from '@/platform/pages'
import { callPhone } from '@/platform/phoneCall'
import { requireLogin } from '@/screen/requireLogin'
import { useTask } from '@/screen/useTask'
import { formatPhone } from '@/ui/formatPhone'
import { company, site } from '../company'

/** A contact of the company, and the action on tap. */
export interface Contact {
  label: string
  value: string
  open: () => unknown
}

export const openSite = (url: string) => openPage('/pages/annex/web_view/index', { url })
export const openMobileSite = () => openSite(site.mobile)
export const callService = () => callPhone(company.servicePhone)

export const serviceContact: Contact = {
  label: '官方客服',
  value: formatPhone(company.servicePhone),
  open: callService,
}

export const createBusinessContact = (label: string, name = ''): Contact => ({
  label,
  value: `${name} ${formatPhone(company.businessPhone)}`.trim(),
  open: () => callPhone(company.businessPhone),
})

export const emailContact: Contact = {
  label: '企业邮箱',
  value: company.email,
  open: () => copyWithToast(company.email, '邮箱已复制'),
}

/** The contacts on most pages. */
export const contacts: readonly Contact[] = [
  serviceContact,
  createBusinessContact('商务合作', company.businessContact),
  emailContact,
  { label: '官方网站', value: new URL(site.home).host, open: () => openSite(site.home) },
]

/** Returns a function that opens the application to become a merchant (入驻), or its current state. */
export function useSettleIn() {
  const openApplication = useTask(openSettleIn)
  return () => requireLogin(openApplication.run)
}
