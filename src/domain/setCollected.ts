import { toast } from '@/platform/feedback'

/** For a call that turns round what the server has, which may be more than this page knows: what the person wanted holds. */
export async function setCollected(wanted: boolean, turnRound: () => Promise<{ message?: string }>) {
  let { message } = await turnRound()
  if (message === (wanted ? '取消收藏' : '收藏成功')) ({ message } = await turnRound())
  toast(message ?? '')
}
