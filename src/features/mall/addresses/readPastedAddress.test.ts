import { expect, test } from 'vitest'
import { readPastedAddress } from './readPastedAddress'

test.each([
  [
    'as the address list copies it',
    '收货人：何以川\n联系电话：13705713316\n收货地址：浙江省杭州市余杭区良睦路 1399 号',
  ],
  ['in one line', '何以川，137 0571 3316，浙江省杭州市余杭区良睦路 1399 号'],
  ['with the name twice', '何以川\n13705713316\n何以川\n浙江省杭州市余杭区良睦路 1399 号'],
  ['the other way round', '浙江省杭州市余杭区良睦路 1399 号\n何以川 +86 137-0571-3316'],
])('reads a pasted address %s', (_, text) => {
  expect(readPastedAddress(text)).toEqual({
    name: '何以川',
    phone: '13705713316',
    address: '浙江省杭州市余杭区良睦路 1399 号',
  })
})

test("doesn't take a street for the name", () => {
  const district = '浙江省 杭州市 余杭区'
  const address = `${district} 未来科技城 良睦路1399号`
  expect(readPastedAddress(`${address} 何以川 13705713316`)).toEqual({ name: '何以川', phone: '13705713316', address })
  expect(readPastedAddress(`${district} 何以川 13705713316 良睦路1399号`)).toMatchObject({ name: '何以川' })
})

test.each(['良睦路 1399 号', '13705713316'])("ignores %s, which isn't a complete address", text =>
  expect(readPastedAddress(text)).toBeUndefined(),
)
