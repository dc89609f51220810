/*
 * Saves invoice titles of three kinds through a real server and reads them back. Each kind is
 * built by spreading the one before it, so every form carries all the fields, even those its kind
 * must not keep.
 */
import { expect, test } from 'vitest'
import { createTestClient } from './createTestClient'
import { startServer } from './index'

test('a person, a company and a special VAT invoice need different fields, and only these are stored', async () => {
  const server = await startServer({ quiet: true })
  const call = createTestClient(server, server.world.signIn(server.world.person('顾南')).token)
  const vatFields = { bank_name: '杭州银行', bank_code: '3301', address: '良睦路 1 号', tel: '0571-88221066' }
  const person = { receipt_title: '顾南', receipt_title_type: 1, receipt_type: 2, duty_paragraph: '9133', ...vatFields }
  const company = { ...person, receipt_title_type: 2, receipt_type: 1 }
  const vat = { ...company, receipt_type: 2 }
  for (const [fields, message] of [
    [{ ...person, receipt_title: ' ' }, '请填写发票抬头'],
    [{ ...company, duty_paragraph: '' }, '请填写税号'],
    [{ ...vat, tel: '' }, '请把专用发票的信息填写完整'],
    [person, '保存成功'],
    [company, '保存成功'],
    [vat, '保存成功'],
  ] as const)
    expect(await call('POST', 'invoice/save', fields)).toMatchObject({ message })

  // The person was sent with `receipt_type` 2 and a tax number, and is expected back as type 1
  // without it. Only three entries come back, so refused forms left nothing behind.
  const noVatFields = { bank_name: '', bank_code: '', address: '', tel: '' }
  expect((await call('GET', 'invoice/list')).data.list).toMatchObject([
    { ...person, ...noVatFields, receipt_type: 1, duty_paragraph: '' },
    { ...company, ...noVatFields },
    vat,
  ])
  await server.close()
})
