import IconPost from '~icons/ph/note-pencil'
import IconShare from '~icons/ph/share-network'
import { toast } from '@/platform/feedback'
import { openPage, topPage } from '@/platform/pages'
import { defineExtra } from '../extra'
import { getWriteObstacle, isChatIdKnown } from '../room'
import type { RoomContext } from '../roomContext'

/** All chats show the same buttons, so that their places never change. Outside of groups, a tap only shows a toast. */
const onlyInGroups = (run: (context: RoomContext) => unknown) => (context: RoomContext) => {
  if (context.room.chat.kind !== 'group') return toast('仅群聊可用')
  const obstacle = getWriteObstacle(context.room)
  return obstacle ? toast(obstacle) : run(context)
}

/** Invites others into the group, by a link or by a post. */
export default defineExtra({
  in: ['group', 'private', 'service', 'customer'],
  order: 10,
  panel: [
    {
      label: '分享群聊',
      icon: IconShare,
      showsInEmptyChat: true,
      run: onlyInGroups(({ actions }) => actions.shareGroup?.()),
    },
    {
      label: '生成帖子',
      icon: IconPost,
      showsInEmptyChat: true,
      run: onlyInGroups(async ({ room, actions }) => {
        const page = topPage()
        // A group that was opened by its public number has no id until its record is loaded.
        if (!isChatIdKnown(room)) await actions.refreshGroup?.()
        if (topPage() !== page) return
        if (!isChatIdKnown(room)) return toast(room.group.number ? '群信息加载中，请稍后再试' : '群信息不完整')
        await openPage('/pages/plantGrass/plant_release/index', { group_id: room.group.id })
      }),
    },
  ],
})
