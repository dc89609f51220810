import type { UserAddress } from '@/api/addresses'
import { formatPhone } from '@/ui/formatPhone'

/** An address in one line. */
export const formatAddress = (address: Pick<UserAddress, 'province' | 'city' | 'district' | 'street' | 'detail'>) =>
  [address.province, address.city, address.district, address.street, address.detail].join('')

/** Recipient in one line: 何以川 138 0571 2086 浙江省杭州市… */
export const formatReceiver = (address: UserAddress) =>
  [address.real_name, formatPhone(address.phone), formatAddress(address)].join(' ')
