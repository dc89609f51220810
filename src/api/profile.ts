import { HttpClient } from '@/session/request'
import type { UserInfo } from '@/session/store'
import type { Fields, Id, Paging } from './parameters'

export const getUserInfo = () => HttpClient.get<UserInfo>('user/info')

/** Saves the fields that are given. */
export const editAvatar = (profile: { avatar?: string, nickname?: string, user_desc?: string }) => HttpClient.post('user/info/edit', profile)

/** All accounts with the person's phone number. */
export const userAcc = () => HttpClient.get<UserInfo[]>('user/accounts')

export const getProfileTagEdit = (query: Fields = {}) => HttpClient.get('user/profile/tag/edit', query)
export const saveProfileTags = (tags: Fields) => HttpClient.post('user/profile/tag/save', tags)

/** Whom the person follows (0), who follows the person (1), or who began to (2). */
export const followlst = (query: Paging & { action: 0 | 1 | 2, search?: string, group_id?: Id }) => HttpClient.get('user/follow/lst', query)
