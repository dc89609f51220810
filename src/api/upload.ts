import { HttpClient } from '@/session/request'

/** A short-lived right to put files into one folder of the object storage. */
export const getOSSTempCredentials = (dir = 'orvapp_mobile/video') => HttpClient.get('upload/oss_token', { dir })
