import { Cache } from '@/session/cache'
import { hasAppPrivacyConsent } from '@/session/consent'
import { HttpClient } from '@/session/request'
import type { RemoteConfig } from '@/session/store'
import type { Fields, Id } from './parameters'

export const getconfig = () => HttpClient.get<RemoteConfig>('common/config', {}, { noAuth: true })

export const getNavigation = () => HttpClient.get<{ status?: { status?: unknown } }>('common/navigation', {}, { noAuth: true })

/** What the splash screen advertises. */
export const getOpenAdv = () => HttpClient.get('common/splash', {}, { noAuth: true })

/** The blocks that make up a tab's page, as the operators arranged them. */
export const getDiy = (query: { id: Id, did: Id, version: string }) => HttpClient.get('common/diy', query, { noAuth: true })

/** The flash sale that one of these blocks shows. */
export const getSeckillData = (query: { diy_id: Id, unique: Id, mer_id: Id, limit: number }) =>
  HttpClient.get('common/diy/seckill', query, { noAuth: true })

/** Whether there are hot and new products to show. */
export const gethot = (query: Fields = {}) => HttpClient.get('product/spu/check', query, { noAuth: true })

/** Tells who brought the person here, once that may be told. */
export async function spread(referrer: Id) {
  if (!hasAppPrivacyConsent()) return { skipped: true }
  Cache.set('spread', referrer || 0)
  return HttpClient.post('user/spread', { spread_spid: referrer })
}
