import { expect, test } from 'vitest'
import { storage } from '@/platform/storage'
import { removeStoredSecrets } from './storedSecrets'

test('removes only the identity card numbers that earlier versions have stored', () => {
  const ID_NUMBER = '33010619920815003X'
  const application = { name: '何以川', phone: '13805712086' }
  // A draft with a half-typed number. `start` is the form before the user's changes.
  storage.set('form_store_application_5', { id: '', fields: { ...application, card_id: '3301061992' }, start: JSON.stringify({ ...application, card_id: ID_NUMBER }), at: 1 })
  const receipt_data = { 3: { duty_paragraph: '330106562310045', bank_code: '571907230910502' } } // a company's tax and account numbers, which can look like an identity card number
  // A request whose result is unknown, as `createIdempotentCall` stores it. `what` is its input.
  storage.set('operation_order', { 12: { what: { order: { cart_id: ['12'], receipt_data, extend: { a: ID_NUMBER, b: '送到 3 号门' } }, price: '13440.00' }, id: 'one', at: 1, known: ['90001'] } })
  storage.set('userInfo', { uid: 7, phone: application.phone, extend_info: [{ field: 'card', type: 'id_card', value: ID_NUMBER }] })
  storage.set('operation_card_quote', { 8001: { what: { card_id: '8001' } } }) // the id of a published card

  removeStoredSecrets()
  expect(storage.get('form_store_application_5')).toEqual({ id: '', fields: { ...application, card_id: '' }, start: JSON.stringify({ ...application, card_id: '' }), at: 1 })
  expect(storage.get('operation_order')).toMatchObject({ 12: { what: { order: { cart_id: ['12'], receipt_data, extend: { a: '', b: '送到 3 号门' } }, price: '13440.00' }, known: ['90001'] } })
  expect(storage.get('userInfo')).toEqual({ uid: 7, phone: application.phone, extend_info: [{ field: 'card', type: 'id_card', value: '' }] })
  expect(storage.get('operation_card_quote')).toEqual({ 8001: { what: { card_id: '8001' } } })
})
