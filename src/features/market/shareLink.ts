import { shareWithWechatContact } from '@/domain/sharing/shareWithWechatContact'
import { withLoading } from '@/platform/feedback'
import { SHARE_ORIGIN } from '@/session/config'

/**
 * Shares a page of the app to WeChat. `address` begins with a slash. The link leads to the web app, which the server
 * also hosts.
 */
export const shareLink = (
  address: string,
  { title, summary, picture = '' }: { title: string; summary: string; picture?: string },
) =>
  withLoading(
    '加载中',
    shareWithWechatContact({
      link: SHARE_ORIGIN + address,
      title,
      summary,
      thumbnail: picture,
    }),
  )
