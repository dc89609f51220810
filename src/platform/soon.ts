/** How long the app waits for a plug-in before it does without, in ms. */
const PATIENCE = 3000

/** What a plug-in of the phone answers; nothing from one that fails or keeps silent. The start must not hang on it. */
export const answerSoon = <Answer>(answer: Promise<Answer>) => Promise.race([
  answer.catch(error => void console.warn('[phone] started without an answer', error)),
  new Promise<undefined>((resolve) => { setTimeout(resolve, PATIENCE) }),
])
