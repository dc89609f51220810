/*
 * Keeps each user's invoice titles: lists, saves, marks as default and deletes them. The handlers
 * work on the array that `invoicesOf` returns for the user and change it in place. A saved form
 * first passes through `readInvoiceForm`, which refuses missing fields and blanks those that its
 * kind of invoice does not use.
 */
import type { InvoiceDetails } from '@/api/invoices'
import { setDefault } from './addresses'
import { createRoutes, refuse, reply, toTrimmedText } from './routes'
import type { JsonObject } from './routes'
import { invoicesOf } from './world/invoices'

export const routes = createRoutes()

const findInvoice = (invoices: InvoiceDetails[], id: unknown) =>
  invoices.find(({ user_receipt_id }) => user_receipt_id === Number(id)) ?? refuse('发票抬头不存在')

// Sorts a copy, so the stored order stays as it is. The default comes first and the others keep
// their order.
routes.get<{ list: InvoiceDetails[] }>('invoice/list', ({ world, user }) => ({
  list: [...invoicesOf(world, user.uid)].sort((one, other) => other.is_default - one.is_default),
}))

/** Reads the form. Only companies have a tax number. Only special VAT invoices need an address and a bank account. */
function readInvoiceForm(body: JsonObject): Omit<InvoiceDetails, 'user_receipt_id' | 'is_default'> {
  const readText = (name: keyof InvoiceDetails) => toTrimmedText(body[name])
  const isCompany = Number(body.receipt_title_type) === 2
  // A person who sends `receipt_type` 2 still gets 1, because special VAT invoices are for
  // companies only.
  const isVatInvoice = isCompany && Number(body.receipt_type) === 2
  const readVatText = (name: keyof InvoiceDetails) =>
    isVatInvoice ? readText(name) || refuse('请把专用发票的信息填写完整') : ''
  return {
    receipt_title: readText('receipt_title') || refuse('请填写发票抬头'),
    receipt_title_type: isCompany ? 2 : 1,
    receipt_type: isVatInvoice ? 2 : 1,
    duty_paragraph: isCompany ? readText('duty_paragraph') || refuse('请填写税号') : '',
    email: readText('email'),
    bank_name: readVatText('bank_name'),
    bank_code: readVatText('bank_code'),
    address: readVatText('address'),
    tel: readVatText('tel'),
  }
}

routes.post('invoice/save', ({ world, user, body }) => {
  const invoices = invoicesOf(world, user.uid)
  // Reading the form comes before any change, so a refused form leaves the list as it was.
  const fields = readInvoiceForm(body)
  const existing = body.user_receipt_id ? findInvoice(invoices, body.user_receipt_id) : undefined
  // With ids 1 and 3, the new id is 4. The 0 makes the first id 1, as the maximum of nothing would
  // be -Infinity.
  const newId = Math.max(0, ...invoices.map(({ user_receipt_id }) => user_receipt_id)) + 1
  // An existing invoice is overwritten in place and keeps its id and its position in the list.
  const invoice: InvoiceDetails = Object.assign(existing ?? { user_receipt_id: newId, is_default: 0 as const }, fields)
  if (!existing) invoices.push(invoice)
  setDefault(invoices, invoice, Number(body.is_default) === 1)
  return reply('保存成功')
})

routes.post('invoice/set_default/:id', ({ world, user, params, body }) => {
  const invoices = invoicesOf(world, user.uid)
  setDefault(invoices, findInvoice(invoices, params.id), Number(body.is_default) === 1)
  return reply('设置成功')
})

routes.post('invoice/delete/:id', ({ world, user, params }) => {
  const invoices = invoicesOf(world, user.uid)
  // An unknown id is not refused: nothing is removed and the reply is the same.
  const index = invoices.findIndex(({ user_receipt_id }) => user_receipt_id === Number(params.id))
  if (index >= 0) invoices.splice(index, 1)
  return reply('删除成功')
})
