/*
 * Supplies the topics a user can choose for feedback and two earlier entries by user 7, one
 * answered and one still open. Each entry repeats the name of its topic as text, so renaming a
 * topic means changing it in both places.
 */
import type { Feedback } from '../feedback'

/** Topics of feedback. Complaints have subtopics that say what happened. */
export const feedbackKinds = [
  { category_id: 1, cate_name: '功能建议' },
  { category_id: 2, cate_name: '使用问题' },
  {
    category_id: 3,
    cate_name: '投诉举报',
    tips: '请写明对方的昵称或订单号，并附上聊天截图。我们会在 3 个工作日内核实，并对你的信息保密。',
    children: [
      { category_id: 31, cate_name: '虚假现货或报价' },
      { category_id: 32, cate_name: '收款后不发货' },
      { category_id: 33, cate_name: '骚扰或辱骂' },
      { category_id: 34, cate_name: '其他违规行为' },
    ],
  },
  { category_id: 4, cate_name: '其他' },
]

const DAY_SECONDS = 86400

/**
 * For a subtopic, `cate_name` joins both levels with a slash, while `category_id` is that of the
 * subtopic alone. An open entry has an empty `reply` and 0 in `replied_at`.
 */
export const seedFeedback = (now: number): Feedback[] => [
  {
    feedback_id: 1,
    uid: 7,
    category_id: 1,
    cate_name: '功能建议',
    content: '行情页能不能把 DDR5 64G 和 96G 分开看？现在的均价对采购参考不大。',
    images: [],
    realname: '何以川',
    contact: '13805712086',
    created_at: now - 19 * DAY_SECONDS,
    reply: '谢谢建议。按容量拆分的价格指数已经在做，上线后会在群公告里通知。',
    replied_at: now - 18 * DAY_SECONDS,
  },
  {
    feedback_id: 2,
    uid: 7,
    category_id: 32,
    cate_name: '投诉举报/收款后不发货',
    content: '对方收了定金后一直说在路上，三天没有物流单号，聊天记录见截图。',
    images: ['/art/photo-boxes.svg'],
    realname: '何以川',
    contact: '13805712086',
    created_at: now - 2 * DAY_SECONDS,
    reply: '',
    replied_at: 0,
  },
]
