import { HttpClient } from '@/session/request'
import type { Fields, Id } from './parameters'

export const getContactList = (query: Fields = {}) => HttpClient.get('contact/list', query)
export const getContactDetail = (contactUid: Id) => HttpClient.get('contact/detail', { contact_uid: contactUid })
export const getContactTagList = () => HttpClient.get('contact/tag/list')
export const saveContactTags = (tags: Fields) => HttpClient.post('contact/tag/save', tags)
export const saveContactRemarkName = (remark: Fields) => HttpClient.post('contact/remark-name/save', remark)
export const saveContactReliability = (rating: Fields) => HttpClient.post('contact/reliability/save', rating)
