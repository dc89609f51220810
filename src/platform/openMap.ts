import { getDevice } from './device'

/** Looks for an address in the phone's own map; `false` where there is none. */
export function openMap(address: string) {
  const { platform } = getDevice()
  const isApple = platform === 'ios' || /iPhone|iPad/.test(navigator.userAgent)
  if (!isApple && platform !== 'android' && !navigator.userAgent.includes('Android')) return false
  location.assign(`${isApple ? 'maps://?q=' : 'geo:0,0?q='}${encodeURIComponent(address)}`)
  return true
}
