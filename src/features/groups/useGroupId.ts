import { toast } from '@/platform/feedback'
import { useClosePage } from '@/screen/useClosePage'

/** The group's id from the query. Without a valid one, the page closes at once. */
export function useGroupId({ groupId }: { readonly groupId?: string }) {
  const closePage = useClosePage()
  const id = Number.parseInt(groupId ?? '', 10) || 0
  if (!id) {
    toast('参数错误')
    closePage()
  }
  return id
}
