import { hasAppPrivacyConsent } from '@/session/consent'
import { HttpClient } from '@/session/request'
import type { RemoteConfig } from '@/session/store'
import { userStorage } from '@/session/userStorage'
import type { MallGoodsItem } from './goods'
import type { Id } from './parameters'

export const getconfig = () => HttpClient.get<RemoteConfig>('common/config', {}, { noAuth: true })

/** The advertisement at the start of the app. Every setting may be missing. */
export interface OpeningAdvertisement {
  config?: {
    /** 1: enabled. */
    open_screen_switch?: number
    /** Minimum hours between two advertisements. */
    open_screen_space?: number
    /** Seconds for which the advertisement is shown. */
    open_screen_time?: number
  }
  /** Pictures and their links: a page of the app, a web address, or empty. */
  list?: { pic: string; url?: string }[]
  /** "video": shows `video_link` instead of the pictures. */
  type?: string
  video_link?: string
}

export const getOpenAdv = () => HttpClient.get<OpeningAdvertisement>('common/splash', {}, { noAuth: true })

/** A product that a user shared by a text command. */
export interface SharedGoods {
  user: { nickname: string; avatar?: string }
  goods: Pick<
    MallGoodsItem,
    'product_id' | 'product_type' | 'activity_id' | 'stop_time' | 'store_name' | 'image' | 'price'
  >
}

export const getSharedGoods = (command: string) =>
  HttpClient.get<SharedGoods>('common/share/command', { command }, { noAuth: true })

/**
 * Reports the id of the user who referred this one. Also stores it: login requests read it with `Cache.get('spread')`.
 * Does neither before the user accepts the privacy policy.
 */
export async function spread(referrer: Id) {
  if (!hasAppPrivacyConsent()) return { skipped: true }
  userStorage('spread').set(referrer || 0)
  return HttpClient.post('user/spread', { spread_spid: referrer })
}
