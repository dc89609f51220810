import { copyWithToast } from '@/platform/copyWithToast'

/** Copies the login page's URL and the merchant's account, for signing in on a computer. */
export const copyAccount = ({ login_url, phone }: { login_url: string; phone: string }) =>
  copyWithToast(`登录地址:${login_url} 商户账号:${phone}`)
