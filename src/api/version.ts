import { HttpClient } from '@/session/request'

export interface LatestVersion {
  /** A second `data` within the reply's own. Missing if no version is published for the platform. */
  data?: { version?: string; url?: string; update_time?: string }
}

/** `platform` 1: Android, 2: iOS. */
export const getVersionLatest = (platform: 1 | 2) =>
  HttpClient.get<LatestVersion>('app/version/latest', { platform }, { noAuth: true })
