import { copyText } from '@/platform/clipboard'
import { toast } from '@/platform/feedback'

/** Copies the login page's URL and the merchant's account, for signing in on a computer. */
export async function copyAccount({ login_url, phone }: { login_url: string, phone: string }) {
  const isCopied = await copyText(`登录地址:${login_url} 商户账号:${phone}`)
  toast(isCopied ? '复制成功' : '复制失败', isCopied ? 'success' : 'none')
}
