import { shareWithWechatContact } from '@/domain/sharing/shareWithWechatContact'
import { getWebOrigin } from '@/platform/device'
import { withLoading } from '@/platform/feedback'
import { HTTP_REQUEST_URL } from '@/session/config'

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
      link: (HTTP_REQUEST_URL || getWebOrigin()) + address,
      title,
      summary,
      thumbnail: picture,
    }),
  )
