/** Returns the error text of a required field. Empty if the input is valid. */
export function getRequiredFieldError(
  input: string,
  isValid: (input: string) => unknown,
  missingText: string,
  invalidText: string,
) {
  if (!input.trim()) return missingText
  return isValid(input) ? '' : invalidText
}
