import IconPost from '~icons/ph/note-pencil'
import IconShare from '~icons/ph/share-network'
import { toast } from '@/platform/feedback'
import { openPage } from '@/platform/pages'
import { defineExtra } from '../extra'
import { isKnown } from '../room'
import type { RoomContext } from '../roomContext'

/**
 * Other chats have the same buttons, so that the order doesn't change. There, a toast says that they are for groups.
 */
const inGroup = (run: (context: RoomContext) => unknown) => (context: RoomContext) => {
  if (context.room.chat.kind !== 'group') return toast('仅群聊可用')
  const { removal, mute } = context.room
  return removal || mute ? toast(removal || mute) : run(context)
}

/** Invites others into the group, by a link or by a post. */
export default defineExtra({
  in: ['group', 'private', 'service', 'customer'],
  order: 10,
  panel: [
    { label: '分享群聊', icon: IconShare, startsGroup: true, run: inGroup(({ actions }) => actions.shareGroup?.()) },
    {
      label: '生成帖子',
      icon: IconPost,
      startsGroup: true,
      run: inGroup(async ({ room, actions }) => {
        if (!isKnown(room)) await actions.refreshGroup?.()
        if (!isKnown(room)) return toast(room.group.number ? '群信息加载中，请稍后再试' : '群信息不完整')
        await openPage('/pages/plantGrass/plant_release/index', { group_id: room.group.id })
      }),
    },
  ],
})
