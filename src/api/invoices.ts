import { HttpClient } from '@/session/request'
import { path } from './parameters'
import type { Id } from './parameters'

/** To whom an invoice is written, and where it is sent. */
export interface Invoice {
  user_receipt_id: number
  receipt_title: string
  /** 1 a person, 2 a company. */
  receipt_title_type: 1 | 2
  /** 1 ordinary, 2 for the value added tax. */
  receipt_type: 1 | 2
  /** The company's tax number. */
  duty_paragraph: string
  email: string
  /** What an invoice for the value added tax has to say besides. */
  bank_name: string
  bank_code: string
  address: string
  tel: string
  is_default: 0 | 1
}

export const getInvoices = () => HttpClient.get<{ list: Invoice[] }>('invoice/list')

/** Saves the one that `user_receipt_id` names, or a new one. */
export const saveInvoice = (invoice: Omit<Invoice, 'user_receipt_id'> & { user_receipt_id?: Id }) => HttpClient.post('invoice/save', invoice)
export const setDefaultInvoice = (invoiceId: Id, isDefault: 0 | 1) => HttpClient.post(path`invoice/set_default/${invoiceId}`, { is_default: isDefault })
export const deleteInvoice = (invoiceId: Id) => HttpClient.post(path`invoice/delete/${invoiceId}`)
