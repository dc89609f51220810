import type { UserAddress } from '@/api/addresses'

/** An address in one line, as every screen writes it. */
export const addressText = ({ province, city, district, street, detail }: Pick<UserAddress, 'province' | 'city' | 'district' | 'street' | 'detail'>) =>
  [province, city, district, street, detail].join('')

/** 137 0571 3316 */
export const phoneText = (phone: string) => /^1\d{10}$/.test(phone) ? `${phone.slice(0, 3)} ${phone.slice(3, 7)} ${phone.slice(7)}` : phone
