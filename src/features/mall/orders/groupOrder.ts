/** Orders for beans have numbers of their own. */
export const isRecharge = (number = '') => /^rcb/i.test(number)
