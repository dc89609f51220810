import { HttpClient } from '@/session/request'

/** A short-lived right to put files into one folder of the object storage. */
export interface UploadPermit {
  host: string
  dir: string
  /** What may be put there, signed. */
  policy: string
  accessid: string
  signature: string
}

export const getOSSTempCredentials = (dir = 'orvapp_mobile/video') => HttpClient.get<UploadPermit>('upload/oss_token', { dir })
