import { deletePost } from '@/api/community'
import type { Id } from '@/api/parameters'
import type { Post } from '@/domain/community/post'
import { showModal, toast } from '@/platform/feedback'
import { openPage } from '@/platform/pages'
import { announceRemoval } from '@/screen/changes'
import { useTask } from '@/screen/useTask'
import { createDeletion, isRefused } from '@/session/deletion'
import IconEdit from '~icons/ph/pencil-simple'
import IconDelete from '~icons/ph/trash'
import { fetchPost } from './fetchPost'

const deletion = createDeletion('post_deletion', {
  remove: (id: Id) => deletePost(id),
  isGone: id => isRefused(fetchPost(id)),
})

/** The actions of authors on their own posts. */
export function usePostActions(onRemoved?: () => void) {
  const remove = useTask(
    async ({ id }: Pick<Post, 'id'>) => {
      if (!(await showModal({ content: '确定删除此内容吗？', confirmText: '删除', danger: true })).confirm) return
      await deletion.run(id)
      announceRemoval('post', id)
      toast('删除成功')
      onRemoved?.()
    },
    '删除失败，请重试',
    { key: ({ id }) => `delete post ${id}` },
  )

  // With `type` 1, the operators' settings decide whether the post can have pictures, a video or either.
  return (post: Pick<Post, 'id'>) => [
    {
      label: '编辑',
      icon: IconEdit,
      run: () => openPage('/pages/plantGrass/plant_release/index', { id: post.id, type: 1 }),
    },
    {
      label: '删除',
      icon: IconDelete,
      kind: 'danger' as const,
      busy: remove.isRunning(post),
      run: () => remove.run(post),
    },
  ]
}
