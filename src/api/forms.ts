import { withReadBack } from '@/session/lostReply'
import { HttpClient } from '@/session/request'

export interface EventRegistration {
  username: string
  sex: string
  phone: string
  email: string
  company: string
  position: string
  industry: string
  /** Work experience, such as 3-5 年. */
  years: string
  province: string
}

export interface RentalRequest {
  real_name: string
  phone: string
  company: string
  content: string
}

/** `status` 1: already registered. */
export const getRegistrationStatus = () =>
  HttpClient.get<{ status: number }>('questionnaire/register/status', {}, { noAuth: true })

/** Only for signed-in users, in spite of `noAuth`: the form asks visitors to sign in first. */
export const registerForEvent = (registration: EventRegistration) =>
  withReadBack<unknown>(
    HttpClient.post('questionnaire/register', registration, { noAuth: true }),
    async () => (await getRegistrationStatus()).data.status === 1,
  )

/** Requests a quote for rented computing power. Only for signed-in users, too. */
export const requestRental = (request: RentalRequest) =>
  HttpClient.post('user/records/create', request, { noAuth: true })
