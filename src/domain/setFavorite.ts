import { toast } from '@/platform/feedback'

/**
 * Adds something to the favorites or removes it. The request only toggles the server's state, which may differ from this
 * page: if the reply reports the opposite, it is sent again.
 */
export async function setFavorite(isCollected: boolean, toggle: () => Promise<{ message?: string }>) {
  let { message } = await toggle()
  if (message === (isCollected ? '取消收藏' : '收藏成功')) ({ message } = await toggle())
  toast(message ?? '')
}
