/** What is wrong with something typed: it isn't there, or it can't be so. Empty when it is right. */
export function missingOrWrong(typed: string, isRight: (typed: string) => unknown, missing: string, wrong: string) {
  if (!typed.trim()) return missing
  return isRight(typed) ? '' : wrong
}
