import { toast } from '@/platform/feedback'

/**
 * For requests that toggle the server's state, which may differ from this page. If the response shows the wrong
 * direction, toggles again.
 */
export async function setCollected(isCollected: boolean, toggle: () => Promise<{ message?: string }>) {
  let { message } = await toggle()
  if (message === (isCollected ? '取消收藏' : '收藏成功')) ({ message } = await toggle())
  toast(message ?? '')
}
