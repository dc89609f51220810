import { HttpClient } from '@/session/request'
import { path } from './parameters'
import type { Id, List, Paging } from './parameters'

/** What feedback is about. May have subcategories. */
interface FeedbackCategory {
  category_id: number
  cate_name: string
  /** Hint above the form. */
  tips?: string
  children?: FeedbackCategory[]
}

export interface FeedbackForm {
  categories: FeedbackCategory[]
  /** 1: customer service is also available by chat. */
  is_open_service: 0 | 1
}

interface Feedback {
  category_id: number
  content: string
  images: string[]
  realname: string
  /** Phone number or e-mail address. */
  contact: string
}

export interface FeedbackRecord extends Feedback {
  feedback_id: number
  /** Such as 投诉/商家不发货. */
  cate_name: string
  create_time: string
  /** Empty until customer service has replied. */
  reply: string
  reply_time: string
}

export const getFeedbackForm = () => HttpClient.get<FeedbackForm>('feedback/form', {}, { noAuth: true })
export const sendFeedback = (feedback: Feedback) => HttpClient.post('feedback/create', feedback)
export const getFeedbackList = (query: Paging) => HttpClient.get<List<FeedbackRecord>>('feedback/lst', query)
export const getFeedbackDetail = (feedbackId: Id) => HttpClient.get<FeedbackRecord>(path`feedback/detail/${feedbackId}`)
