import { HttpClient } from '@/session/request'
import { path } from './parameters'
import type { Id } from './parameters'

/** Comments on a post, or answers the comment `reply_id`; 0 for none. */
export const replyCreateApi = (postId: Id, comment: { content: string, reply_id: Id }) =>
  HttpClient.post(path`community/reply/create/${postId}`, comment)
