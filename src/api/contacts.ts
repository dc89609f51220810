import { HttpClient } from '@/session/request'
import type { Fields, Id, List } from './parameters'

export interface ContactTag {
  tag_id: Id
  tag_name: string
  color?: string
}

/** Tags that are offered together. One with children that is no leaf only leads to them. */
export interface OfferedTags {
  category_id: Id
  category_name: string
  /** 1: what people made up themselves. */
  scene: number
  first_tags: (ContactTag & { is_leaf?: number, children?: ContactTag[] })[]
}

/** Somebody in the person's address book, with what the person has noted about them. */
export interface ContactRecord {
  contact_uid: Id
  /** The remark, or how they call themselves. */
  display_name: string
  remark_name: string
  nickname: string
  avatar: string
  /** A to Z, or #. */
  first_char: string
  tags: ContactTag[]
  /** 0 to 5 stars. */
  reliability_score: number
  reliability_remark: string
}

export interface ContactPage extends List<ContactRecord> {
  /** Whatever the person has marked somebody with. */
  filter_tags: ContactTag[]
}

export const getContactList = (query: { tag_id?: Id, keyword?: string, reliability_score?: number } = {}) => HttpClient.get<ContactPage>('contact/list', query)
export const getContactDetail = (contactUid: Id) => HttpClient.get<ContactRecord>('contact/detail', { contact_uid: contactUid })
export const getContactTagList = () => HttpClient.getList<OfferedTags>('contact/tag/list')
export const saveContactTags = (tags: Fields) => HttpClient.post<ContactRecord>('contact/tag/save', tags)
export const saveContactRemarkName = (remark: { contact_uid: number, remark_name: string }) =>
  HttpClient.post<ContactRecord>('contact/remark-name/save', remark)
export const saveContactReliability = (rating: { contact_uid: Id, reliability_score: number, reliability_remark: string }) =>
  HttpClient.post<ContactRecord>('contact/reliability/save', rating)
