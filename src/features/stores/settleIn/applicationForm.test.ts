import { expect, test } from 'vitest'
import { createEmptyFields, getApplicationErrors, isReady } from './applicationForm'
import type { ApplicationFields } from './applicationForm'

const validFields: ApplicationFields = {
  ...createEmptyFields(),
  mer_name: '以川智算',
  name: '何以川',
  card_id: '330106199208150037',
  phone: '13805712086',
  code: '482613',
  merchant_category_id: 1,
  mer_type_id: 2,
  agreed: true,
}
const firstError = (fields: Partial<ApplicationFields>) =>
  Object.values(getApplicationErrors({ ...validFields, ...fields })).find(Boolean)

test.each([
  [{}, undefined],
  [createEmptyFields(), '请输入企业名称'],
  [{ phone: '', code: '' }, '请输入手机号'],
  [{ phone: '12805712086' }, '请输入正确的手机号码'],
  [{ phone: '16605712086' }, undefined],
  [{ code: '', merchant_category_id: undefined }, '请填写验证码'],
  [{ mer_type_id: undefined, agreed: false }, '请选择店铺类型'],
  [{ agreed: false }, '请勾选并同意入驻协议'],
])('checks an application with %o: %s', (fields, error) => expect(firstError(fields)).toBe(error))

test('a name of only spaces is missing', () => {
  expect(isReady(validFields)).toBe(true)
  expect(isReady({ ...validFields, name: '  ' })).toBe(false)
  expect(firstError({ name: '  ' })).toBe('请输入姓名')
})
