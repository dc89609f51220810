import { copyText } from '@/platform/clipboard'
import { toast } from '@/platform/feedback'
import { openPage } from '@/platform/pages'
import { callPhone } from '@/platform/phoneCall'
import { asMember } from '@/screen/asMember'
import { useTask } from '@/screen/useTask'
import { openSettleIn } from '@/domain/stores/settleIn'
import { company, site } from '../company'

/** A way to reach the company, and what a tap does. */
export interface Contact {
  label: string
  value: string
  open: () => unknown
}

/** A mobile number; others stand as they are written. */
const inGroups = (phone: string) => phone.replace(/^(\d{3})(\d{4})(\d{4})$/, '$1 $2 $3')

export const openSite = (url: string) => openPage('/pages/annex/web_view/index', { url })
export const openMobileSite = () => openSite(site.mobile)
export const callService = () => callPhone(company.servicePhone)

export const serviceContact: Contact = { label: '官方客服', value: inGroups(company.servicePhone), open: callService }

export const businessContact = (label: string, name = ''): Contact =>
  ({ label, value: `${name} ${inGroups(company.businessPhone)}`.trim(), open: () => callPhone(company.businessPhone) })

export const emailContact: Contact = {
  label: '企业邮箱',
  value: company.email,
  open: async () => { if (await copyText(company.email)) toast('邮箱已复制', 'success') },
}

/** What most of the pages list. */
export const contacts: readonly Contact[] = [
  serviceContact,
  businessContact('商务合作', company.businessContact),
  emailContact,
  { label: '官方网站', value: new URL(site.home).host, open: () => openSite(site.home) },
]

/** For who wants to sell: on to the application, or to how far it has come. */
export function useSettleIn() {
  const begin = useTask(openSettleIn)
  return () => asMember(begin.run)
}
