import { requestRental } from '@/api/forms'
import { createOperation } from '@/session/operation'

/** No request lists these records, so a lost response can't be checked. */
export const renting = createOperation('rental_request', { send: requestRental })
