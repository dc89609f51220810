import { HttpClient } from '@/session/request'
import { path } from './parameters'
import type { Id, Paging } from './parameters'

export const getAddressList = (query: Paging) => HttpClient.get('user/address/lst', query)
export const delAddress = (addressId: Id) => HttpClient.post(path`user/address/delete/${addressId}`)

export const setAddressDefault = (addressId: Id, isDefault: 0 | 1) =>
  HttpClient.post(path`user/address/set_default/${addressId}`, { is_default: isDefault }, { header: { 'content-type': 'application/x-www-form-urlencoded' } })
