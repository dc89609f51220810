import { showModal } from '@/platform/feedback'
import { inSameHands, wait } from '@/platform/hands'
import { isOnline } from '@/platform/network'
import { getServerTime } from '@/platform/serverTime'
import { createUuid } from '@/platform/uuid'
import { keepAttempts } from './attempts'
import { isLoginFailure, isRefusal, unknownEnd } from './errors'

/** In ms, before each look: a slow server may still be at it. */
const LOOKS = [0, 1000, 1500]
/** In ms. What hasn't arrived by then never will, and the same once more is meant to be done once more. */
const LATEST = 5 * 60_000

interface Plan<What, Answer> {
  /** The server knows some calls by an id, and does what comes again under the same one only once. */
  send: (what: What, operationId: string) => Promise<Answer>
  /**
   * Reads only. Answers what the call would have answered if it has happened since then (in ms, by the server's clock),
   * and nothing if it certainly hasn't. Fails when nobody can say.
   */
  find: (what: What, since: number) => Promise<Answer | undefined>
  /** What has to wait for one another: by this text, or everything of this kind. What stands alone can be `JSON.stringify`. */
  about?: (what: What) => string | number
  /** Where a person sees what became of it: 提现记录. */
  where?: string
  /** For what can be wanted twice. Asked when the last one turns out to have happened: 刚才的提现已经提交，还要再提现一次吗？ */
  another?: (former: What) => string
}

interface Attempt<What> {
  what: What
  id: string
  since: number
}

/**
 * Something that may happen only once, and whose answer can get lost on its way:
 *
 *   const withdrawal = createOperation('withdrawal', { send: withdraw, find: …, where: '提现记录' })
 *   const submit = useTask(() => withdrawal.run(fields), '提现失败', withdrawal.isRunning)
 *
 * Nothing is ever sent twice by itself. Where no answer came, the server is asked what became of it: `run` then answers
 * as if nothing had been lost, or fails with the first failure, or with words for what nobody knows. That is remembered,
 * and looked up before the next one goes out.
 */
export function createOperation<What, Answer>(key: string, { send, find, about = () => '', where, another }: Plan<What, Answer>) {
  const { all, remember, running } = keepAttempts<Attempt<What>>(`operation_${key}`)

  /** Answers nothing when it certainly hasn't happened. */
  async function look({ what, since }: Attempt<What>, looks: number[], isFormer = false): Promise<Answer | undefined> {
    let failure: unknown
    for (const pause of looks) {
      if (pause) await wait(pause)
      failure = undefined
      const found = await find(what, since).catch((error: unknown) => { failure = error ?? '' })
      if (found !== undefined) return found as Answer
      if (isLoginFailure(failure)) throw failure
    }
    if (failure !== undefined) throw unknownEnd(where, isFormer)
  }

  async function carryOut(what: What, topic: string) {
    const former = all()[topic]
    const found = former && await look(former, [0], true)
    if (found !== undefined) {
      remember(topic)
      if (!another || !(await showModal({ content: another(former!.what), cancelText: '不用了', confirmText: '继续提交' })).confirm) return found
    }
    if (!await isOnline()) throw '请求失败' // it can't even begin

    const isSame = former && found === undefined && getServerTime() - former.since < LATEST && JSON.stringify(former.what) === JSON.stringify(what)
    const attempt = isSame ? former : { what, id: createUuid(), since: getServerTime() }
    remember(topic, attempt)
    try {
      const answer = await inSameHands(send(what, attempt.id))
      remember(topic)
      return answer
    } catch (error) {
      const isOver = isRefusal(error) || isLoginFailure(error)
      const late = isOver ? undefined : await look(attempt, LOOKS)
      // What hasn't happened by now is still looked up before the next one: a server can be slower than its gateway.
      if (isOver || late !== undefined) remember(topic)
      if (late === undefined) throw error
      return late
    }
  }

  return {
    async run(what: What) {
      const topic = String(about(what))
      if (running.has(topic)) throw new Error('正在提交，请稍候')
      running.add(topic)
      try {
        return await carryOut(what, topic)
      } finally {
        running.delete(topic)
      }
    },
    /** Also for a sheet that was closed and opened again meanwhile. */
    isRunning: (topic: string | number = '') => running.has(String(topic)),
    /** Nobody knows yet what became of the last one. */
    isOpen: (topic: string | number = '') => String(topic) in all(),
    /** It has shown up by itself. Answers whether somebody was still waiting to know. */
    settle(which: string | number | ((what: What, since: number) => boolean) = '') {
      const settled = Object.entries(all())
        .filter(([topic, { what, since }]) => typeof which === 'function' ? which(what, since) : topic === String(which))
      for (const [topic] of settled) remember(topic)
      return settled.length > 0
    },
  }
}
