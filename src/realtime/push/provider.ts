import type { Device } from '@/platform/device'

export type PushProvider = 'apns' | 'xiaomi'

const XIAOMI_BRANDS = ['xiaomi', 'redmi', 'poco']

/** The push service of this phone, if it has one. */
export function choosePushProvider({ platform, brand }: Pick<Device, 'platform' | 'brand'>): PushProvider | undefined {
  if (platform === 'ios') return 'apns'
  if (platform === 'android' && XIAOMI_BRANDS.includes(brand.trim().toLowerCase())) return 'xiaomi'
  return undefined
}
