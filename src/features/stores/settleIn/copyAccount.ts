import { copyText } from '@/platform/clipboard'
import { toast } from '@/platform/feedback'

/** Where the merchant signs in, and as whom, to be pasted on a computer. */
export async function copyAccount({ login_url, phone }: { login_url: string, phone: string }) {
  const copied = await copyText(`登录地址:${login_url} 商户账号:${phone}`)
  toast(copied ? '复制成功' : '复制失败', copied ? 'success' : 'none')
}
