import { tellOfComment } from './notices'
import { createRoutes, reply } from './routes'

export const routes = createRoutes()

/** Until the market has listings, nobody has collected one. */
routes.get('second/hand/my/collect/lst', () => ({ list: [], count: 0 }))

// Comments are known only by the notices that tell of them.

routes.get('second/hand/comment/current/page/:id', ({ params }) => ({ parent_id: Number(params.id) }))

routes.post('second/hand/comment/add/:id', (call) => {
  const { typ, content, reply_uid } = call.body
  tellOfComment(call, { pk_type: Number(typ) ? 2 : 1, id: Number(call.params.id) }, content, Number(reply_uid) || undefined)
  return reply('评论成功')
})

routes.post('like/add/:id', ({ world, user, params, body }) => {
  const likes = Number(body.typ) ? 1 : 0
  for (const notice of world.notices) if (notice.uid === user.uid && notice.comment_id === Number(params.id)) notice.is_like = likes
  return reply(likes ? '点赞成功' : '已取消点赞')
})
