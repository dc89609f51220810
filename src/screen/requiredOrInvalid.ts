/** Returns the error text of a required field. Empty if the input is valid. */
export function requiredOrInvalid(typed: string, isRight: (typed: string) => unknown, missing: string, wrong: string) {
  if (!typed.trim()) return missing
  return isRight(typed) ? '' : wrong
}
