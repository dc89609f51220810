import type { Post } from '@/domain/community/post'
import { follow } from '@/domain/people/follow'
import { toast } from '@/platform/feedback'
import { asMember } from '@/screen/asMember'
import { useTask } from '@/screen/useTask'

/** The button beside an author. Nobody waits for another's answer. */
export function useFollowing() {
  const createTask = (uid: string) => useTask(async (followed: boolean) => toast(await follow(uid, followed) ?? ''))
  const tasks = new Map<string, ReturnType<typeof createTask>>()

  return ({ uid, followed }: Pick<Post, 'uid' | 'followed'>) => asMember(() => {
    const task = tasks.get(uid) ?? createTask(uid)
    tasks.set(uid, task)
    void task.run(!followed)
  })
}
