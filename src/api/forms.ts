import { HttpClient } from '@/session/request'
import type { Fields } from './parameters'

/** Whether the person is already registered for the event. */
export const isRegister = (query: Fields = {}) => HttpClient.get('questionnaire/register/status', query, { noAuth: true })

/** Registers for the event. */
export const save = (registration: Fields) => HttpClient.post('questionnaire/register', registration, { noAuth: true })

/** Asks for rented computing power. */
export const saveSuanForm = (request: Fields) => HttpClient.post('user/records/create', request, { noAuth: true })
