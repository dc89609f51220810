/** Whether the number belongs to an order for beans. */
export const isRechargeOrder = (number = '') => /^rcb/i.test(number)
