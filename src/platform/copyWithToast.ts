import { copyText } from './clipboard'
import { toast } from './feedback'

/** Copies a text, and tells the user whether that succeeded. */
export async function copyWithToast(text: string, successText = '复制成功') {
  const isCopied = await copyText(text)
  toast(isCopied ? successText : '复制失败', isCopied ? 'success' : 'none')
}
