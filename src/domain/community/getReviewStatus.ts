import type { Component } from 'vue'
import IconClock from '~icons/ph/clock'
import IconNotice from '~icons/ph/warning-circle'

interface ReviewStatus {
  title: string
  hint: string
  icon: Component
  isRefused: boolean
}

/** By the post's `status`. Everybody sees a post with `status` 1, which isn't listed here. */
const reviewStatuses: Partial<Record<number, ReviewStatus>> = {
  0: { title: '正在审核', hint: '通过后将展示在列表', icon: IconClock, isRefused: false },
  [-1]: { title: '审核未通过', hint: '查看未通过原因', icon: IconNotice, isRefused: true },
  [-2]: { title: '已下架', hint: '查看未通过原因', icon: IconNotice, isRefused: true },
}

/** Why others can't see a post; undefined when they can. */
export const getReviewStatus = (status = 1) => reviewStatuses[status]
