import { toast } from '@/platform/feedback'

/**
 * Adds something to the favorites or removes it. The server can only toggle, and its state may differ from what the
 * page shows. If the reply reports the opposite of what the user wants, the request is sent again.
 */
export async function setFavorite(shouldBeFavorite: boolean, toggle: () => Promise<{ message?: string }>) {
  const oppositeMessage = shouldBeFavorite ? '取消收藏' : '收藏成功'
  let { message } = await toggle()
  if (message === oppositeMessage) ({ message } = await toggle())
  toast(message ?? '')
}
