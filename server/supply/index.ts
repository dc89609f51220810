/** What others may do with cards. */
export { closeWithMessages, isQuoted, publishCard } from './cards'
export { addPost } from './olderCards'
export { quoteOn } from './quotes'
