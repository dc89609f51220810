import { getDevice } from './device'
import { toast } from './feedback'

/** Searches for an address in the phone's map app. Shows the text `fallbackText` on devices without one. */
export function openMap(address: string, fallbackText: string) {
  const { platform } = getDevice()
  const isApple = platform === 'ios' || /iPhone|iPad/.test(navigator.userAgent)
  if (!isApple && platform !== 'android' && !navigator.userAgent.includes('Android')) return toast(fallbackText)
  location.assign(`${isApple ? 'maps://?q=' : 'geo:0,0?q='}${encodeURIComponent(address)}`)
}
