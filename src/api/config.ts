import { hasAppPrivacyConsent } from '@/session/consent'
import { personal } from '@/session/personalStore'
import { HttpClient } from '@/session/request'
import type { RemoteConfig } from '@/session/store'
import type { MallGoodsItem } from './goods'
import type { Id } from './parameters'

export const getconfig = () => HttpClient.get<RemoteConfig>('common/config', {}, { noAuth: true })

/** What the app opens with. Every setting may be missing. */
export interface OpeningAdvertisement {
  config?: {
    /** Whether there is one now. */
    open_screen_switch?: number
    /** At least so many hours lie between two times. */
    open_screen_space?: number
    /** How many seconds it stays. */
    open_screen_time?: number
  }
  /** Pictures, and where each leads: to a page of the app, a web address, or nowhere. */
  list?: { pic: string, url?: string }[]
  /** "video" with a film, which is shown in place of the pictures. */
  type?: string
  video_link?: string
}

export const getOpenAdv = () => HttpClient.get<OpeningAdvertisement>('common/splash', {}, { noAuth: true })

/** What somebody has recommended with a command that is copied from chat to chat. */
export interface SharedGoods {
  user: { nickname: string, avatar?: string }
  goods: Pick<MallGoodsItem, 'product_id' | 'product_type' | 'activity_id' | 'stop_time' | 'store_name' | 'image' | 'price'>
}

export const getSharedGoods = (command: string) => HttpClient.get<SharedGoods>('common/share/command', { command }, { noAuth: true })

/** Tells who brought the person here, once that may be told. */
export async function spread(referrer: Id) {
  if (!hasAppPrivacyConsent()) return { skipped: true }
  personal('spread').set(referrer || 0)
  return HttpClient.post('user/spread', { spread_spid: referrer })
}
