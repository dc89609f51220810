/** Modules of the app that are measured alone, without its pages. */
export { createPinia, setActivePinia } from 'pinia'
export { ChatSocketClient } from '@/realtime/socket'
export { setAppPrivacyConsent } from '@/session/consent'
export { HttpClient } from '@/session/request'
export { useAppStore } from '@/session/store'
export { CandleChart } from '@/domain/market/chart/CandleChart'
