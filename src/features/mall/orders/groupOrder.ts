/** Whether the number belongs to an order for beans. */
export const isRecharge = (number = '') => /^rcb/i.test(number)
