import IconClock from '~icons/ph/clock'
import IconNotice from '~icons/ph/warning-circle'

const waits = { title: '正在审核', icon: IconClock, refused: false }
const refused = { title: '审核未通过', icon: IconNotice, refused: true }
const takenDown = { title: '已下架', icon: IconNotice, refused: true }

/** What keeps others from seeing a post; nothing when everybody does. */
export const reviewOf = (status: number) => ({ 0: waits, [-1]: refused, [-2]: takenDown })[status]
