import { requestRental } from '@/api/forms'
import { createIdempotentCall } from '@/session/createIdempotentCall'

/** No request lists these records, so a lost response can't be checked. */
export const rentalCall = createIdempotentCall('rental_request', { send: requestRental })
