/**
 * Removes fields that must not be stored on the phone: card numbers, passwords and codes. A call names them in
 * `secret`, and its form takes the list from there: `useForm('withdrawal', { secret: withdrawalCall.secret, … })`.
 */
export const withoutSecrets = <Fields extends object>(fields: Fields, secret: readonly PropertyKey[]) =>
  Object.fromEntries(Object.entries(fields).filter(([name]) => !secret.includes(name))) as Partial<Fields>
