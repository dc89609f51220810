import { requestRental } from '@/api/forms'
import { createIdempotentCall } from '@/session/createIdempotentCall'

/** The server has no list of rental requests, so after a lost reply nobody can tell whether this one was created. */
export const rentalCall = createIdempotentCall('rental_request', { send: requestRental, action: () => '提交租赁申请' })
