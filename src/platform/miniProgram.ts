import { toast } from './feedback'
import { getPlugin } from './plugins'

export interface MiniProgramPlugin {
  /** Missing if the installed WeChat doesn't support it. */
  openMiniProgram?: (program: { id: string; path: string }) => Promise<void>
}

/** Opens a mini program in WeChat, or shows why it can't. */
export async function openMiniProgram(program: { id: string; path: string }) {
  const wechat = getPlugin('orvappWechat')
  if (!wechat) return toast('当前环境不支持')
  if (!wechat.openMiniProgram) return toast('微信服务不可用')
  await wechat.openMiniProgram(program).catch(() => toast('跳转失败'))
}
