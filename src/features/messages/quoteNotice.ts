import type { SupplyQuoteSnapshot } from '@/session/unread'

/** Whether the last price was for an inquiry between two people. */
export const isPrivate = ({ sourceType, groupId, postId }: SupplyQuoteSnapshot) => sourceType === 'legacy' && !groupId && Boolean(postId)
