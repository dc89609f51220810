import { toast } from '@/platform/feedback'
import { useClosePage } from '@/screen/useClosePage'

/** The group that the page's address names. An address without one is a mistake, and leads back at once. */
export function useGroupId({ groupId }: { readonly groupId?: string }) {
  const closePage = useClosePage()
  const id = Number.parseInt(groupId ?? '', 10) || 0
  if (!id) {
    toast('参数错误')
    closePage()
  }
  return id
}
