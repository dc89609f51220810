import { HttpClient } from '@/session/request'

export const getUserComputeBeans = () => HttpClient.get('viz/user/compute-beans', {}, { redirectToLogin: true })
export const getUserPredictionPower = () => HttpClient.get('viz/user/market/prediction-power', {}, { redirectToLogin: true })
