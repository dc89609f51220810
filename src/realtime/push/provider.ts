import type { Device } from '@/platform/device'

export type PushProvider = 'apns' | 'xiaomi'

const XIAOMI_BRANDS = ['xiaomi', 'redmi', 'poco']

/** Which service brings notifications to this phone, if any does. */
export function choosePushProvider({ platform, brand }: Pick<Device, 'platform' | 'brand'>): PushProvider | undefined {
  if (platform === 'ios') return 'apns'
  if (platform === 'android' && XIAOMI_BRANDS.includes(brand.trim().toLowerCase())) return 'xiaomi'
  return undefined
}
