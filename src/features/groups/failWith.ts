import { explainFailure } from '@/screen/problem'
import { isLoginFailure } from '@/session/errors'

/** For calls whose failure is told in these words, whatever the server says: `await leaveGroup(id).catch(failWith('…'))`. */
export const failWith = (text: string) => async (error: unknown): Promise<never> => {
  throw isLoginFailure(error) ? error : new Error(await explainFailure('', text))
}
