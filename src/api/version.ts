import { HttpClient } from '@/session/request'

export interface LatestVersion {
  /** Missing when nothing is published for the platform. */
  data?: { version?: string, url?: string, update_time?: string }
}

/** For Android (1) or iOS (2). */
export const getVersionLatest = (platform: 1 | 2) =>
  HttpClient.get<LatestVersion>('app/version/latest', { platform }, { noAuth: true })
