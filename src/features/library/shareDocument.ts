import { buildLandingLink } from '@/domain/sharing/landingLink'
import { shareWithContact } from '@/domain/sharing/shareWithContact'

/** Shares a link to the document to WeChat. */
export const shareDocument = ({ id, title, picture = '' }: { id: number | string, title: string, picture?: string }) =>
  shareWithContact({ link: buildLandingLink({ type: 'sps' /* any record that isn't a listing */, id }, '/pages/book/detail/index'), title, summary: '算力宝典', thumbnail: picture })
