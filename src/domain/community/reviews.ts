import IconClock from '~icons/ph/clock'
import IconNotice from '~icons/ph/warning-circle'

const reviews = {
  0: { title: '正在审核', hint: '通过后将展示在列表', icon: IconClock, refused: false },
  [-1]: { title: '审核未通过', hint: '查看未通过原因', icon: IconNotice, refused: true },
  [-2]: { title: '已下架', hint: '查看未通过原因', icon: IconNotice, refused: true },
}

/** Why others can't see a post; undefined when they can. */
export const reviewOf = (status = 1) => (reviews as Partial<Record<number, typeof reviews[0]>>)[status]
