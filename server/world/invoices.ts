/*
 * Supplies the invoice details that a simulated world starts with: the demo user gets three
 * samples, and other users get an empty list.
 */
import type { InvoiceDetails } from '@/api/invoices'
import { DEMO_UID } from './seed/people'
import { worldStateById } from './worldState'

/**
 * `more` is spread last, so it replaces any default above it. The title type follows from the tax
 * number, but `receipt_type` doesn't: invoice 3 passes only a tax number, and gets title type 2
 * with `receipt_type` 1.
 */
const invoice = (
  user_receipt_id: number,
  receipt_title: string,
  email: string,
  more: Partial<InvoiceDetails> = {},
): InvoiceDetails => ({
  user_receipt_id,
  receipt_title,
  receipt_title_type: more.duty_paragraph ? 2 : 1, // only companies have a tax number
  receipt_type: 1, // ordinary invoice
  duty_paragraph: '',
  email,
  bank_name: '',
  bank_code: '',
  address: '',
  tel: '',
  is_default: 0,
  ...more,
})

export const invoicesOf = worldStateById('invoices', (uid): InvoiceDetails[] =>
  uid !== DEMO_UID
    ? []
    : [
        invoice(1, '衡川算力科技有限公司', 'fapiao@hengchuan.example', {
          receipt_type: 2, // VAT invoice
          duty_paragraph: '91330110MA2KXR7T4C',
          bank_name: '杭州银行未来科技城支行',
          bank_code: '33010401600008812',
          address: '杭州市余杭区良睦路 1399 号',
          tel: '0571-88221066',
          is_default: 1,
        }),
        invoice(2, '何以川', 'heyichuan@mail.example'),
        invoice(3, '杭州衡川算力科技有限公司上海分公司', 'sh@hengchuan.example', {
          duty_paragraph: '91310114MA1GWF2P8D',
        }),
      ],
)
