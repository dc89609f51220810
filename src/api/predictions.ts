import { HttpClient } from '@/session/request'
import { forAll, forMembers, path } from './parameters'
import type { Id, MarketPage, Paging } from './parameters'

/** Whether a price gets there in time, and what people think. */
export interface MarketPredictionRecord {
  id: number
  title: string
  /** Of who asked. */
  avatar: string
  /** Above 1: the app takes less for a fraction. */
  yes_pct: number
  no_pct: number
  my_side: 'yes' | 'no' | ''
}

/** Who staked how much, and on what. */
export interface VoteRecord {
  id: number
  nickname: string
  avatar: string
  side: string
  cost_beans: number
  created_at: string
}

export interface PredictionRecordsReply extends Omit<MarketPredictionRecord, 'id' | 'avatar'> {
  list: VoteRecord[]
  total: number
}

/** Who believes in one side of a category's question. */
export interface OpinionRecordsReply extends MarketPage<VoteRecord> {
  category_name: string
}

/** Whether the prices of a whole category rise or fall. */
export interface CategoryOpinionRecord {
  category_name: string
  /** In percent. */
  bull_pct: number
  bear_pct: number
  bull_beans: number
  bear_beans: number
}

export interface PredictionPowerRecord {
  prediction_power: number
  summary: { total: number, win_count: number, lose_count: number, win_rate: number, lose_rate: number }
  records: { id: string, title: string, side: 'yes' | 'no', result_status: 'win' | 'lose' | 'pending', created_at: string }[]
}

export const getMarketPredictions = (category: string) =>
  HttpClient.get<{ category_name: string, list: MarketPredictionRecord[] }>('viz/market/predictions', { category }, forAll)
/** Everybody who took part, in one answer. */
export const getMarketPredictionRecords = (id: Id) => HttpClient.get<PredictionRecordsReply>(path`viz/market/predictions/${id}/records`, {}, forAll)

export const createMarketPrediction = (question: { category_code: string, product_code: string, target_price: number, target_time: string }) =>
  HttpClient.post('viz/user/market/predictions', question, forMembers)
export const voteMarketPrediction = (id: Id, vote: { beans: number, side: 'yes' | 'no' }) =>
  HttpClient.post(path`viz/user/market/predictions/${id}/vote`, vote, forMembers)

export const getMarketCategoryPrediction = (category: string) =>
  HttpClient.get<CategoryOpinionRecord>(path`viz/market/categories/${category}/prediction`, {}, forAll)
export const getMarketCategoryPredictionRecords = (category: string, query: Paging & { side: 'bull' | 'bear' }) =>
  HttpClient.get<OpinionRecordsReply>(path`viz/market/categories/${category}/prediction-records`, query, forAll)
export const predictMarketCategory = (category: string, vote: { beans: number, side: 'bull' | 'bear' }) =>
  HttpClient.post(path`viz/user/market/categories/${category}/predict`, vote, forMembers)

export const getUserPredictionPower = () => HttpClient.get<PredictionPowerRecord>('viz/user/market/prediction-power', {}, forMembers)
