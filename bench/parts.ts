/** Some parts of the app are measured by themselves, outside of it. */
export { createPinia, setActivePinia } from 'pinia'
export { ChatSocketClient } from '@/realtime/socket'
export { setAppPrivacyConsent } from '@/session/consent'
export { HttpClient } from '@/session/request'
export { useAppStore } from '@/session/store'
export { CandleChart } from '@/domain/market/chart/CandleChart'
