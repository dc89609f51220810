export interface Feedback {
  feedback_id: number
  uid: number
  category_id: number
  cate_name: string
  content: string
  images: string[]
  realname: string
  contact: string
  created_at: number
  /** Empty until customer service has replied. */
  reply: string
  replied_at: number
}
