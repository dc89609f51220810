import { HttpClient } from '@/session/request'
import { path } from './parameters'
import type { Paging } from './parameters'

export const getIntegralInfo = () => HttpClient.get('user/integral/info')
export const getIntegralList = (query: Paging) => HttpClient.get('user/integral/lst', query)

/** The text stands in the reply under the agreement's own key. */
export const getAgreementApi = (key: string) => HttpClient.get<Record<string, string>>(path`agreement/${key}`, {}, { noAuth: true })
