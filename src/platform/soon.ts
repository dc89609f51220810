/** How long the app waits for the phone before it does without, in ms. */
const PATIENCE = 3000

/** What a part of the phone answers, such as a plug-in; nothing from one that fails or keeps silent. Nobody must hang on it. */
export const answerSoon = <Answer>(answer: Promise<Answer>) => Promise.race([
  answer.catch(error => void console.warn('[phone] went on without an answer', error)),
  new Promise<undefined>((resolve) => { setTimeout(resolve, PATIENCE) }),
])
