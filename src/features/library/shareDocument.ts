import { buildLandingLink } from '@/domain/sharing/landingLink'
import { sendLink } from '@/domain/sharing/sendLink'

/** Shares a link to the document to WeChat. */
export const shareDocument = ({ id, title, picture = '' }: { id: number | string, title: string, picture?: string }) =>
  sendLink({ link: buildLandingLink({ type: 'sps', id }, '/pages/book/detail/index'), title, summary: '算力宝典', thumbnail: picture })
