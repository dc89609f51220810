/** Resolves after so many milliseconds. `delay` in `userSwitch.ts` also ends when the user changes. */
export const wait = (ms: number) => new Promise<undefined>(resolve => setTimeout(resolve, ms, undefined))
