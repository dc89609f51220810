import type { Operation } from '@/api/parameters'
import { createSupplyV2OperationId, isRefusal } from '@/session/operation'
import { buildForwardBody } from './bodies'
import { readCard } from './card'
import type { ForwardOutcome } from './outcome'

type Id = string | number
type PublishBody = Operation & { group_id: Id }
type ForwardBody = Operation & ReturnType<typeof buildForwardBody>

/**
 * A new card on its way into several groups: it is published in the first one, and copied from there into the others.
 * What was sent and has no answer yet is kept as it was: when it comes again, the server knows it and does nothing twice.
 *
 * Nothing here talks to anybody: `nextStep` says what to do, the other functions take in what has come of it.
 */
export interface Publication {
  readonly publish: PublishBody
  /** `unsure`: it was sent, and the answer was lost. */
  readonly state: 'new' | 'unsure' | 'published'
  /** Empty when the server didn't tell. */
  readonly cardId: Id
  /** Where the card stands by now. */
  readonly done: readonly Id[]
  /** A copy without an answer. */
  readonly forward?: ForwardBody
}

export type Step =
  | { do: 'publish', body: PublishBody }
  | { do: 'forward', body: ForwardBody }
  | { do: 'finish' }
  /** The person has to change something first. */
  | { do: 'tell', text: string }

const has = (ids: readonly Id[], id: Id) => ids.some(other => String(other) === String(id))

export const beginPublication = (body: { group_id: Id }): Publication =>
  ({ publish: { ...body, operation_id: createSupplyV2OperationId() }, state: 'new', cardId: '', done: [] })

/** `chosen` are the groups that are ticked now: who failed stays ticked, and the person may change their mind. */
export function nextStep({ publish, state, cardId, done, forward }: Publication, chosen: readonly Id[]): Step {
  if (state !== 'published') {
    if (has(chosen, publish.group_id)) return { do: 'publish', body: publish }
    if (state === 'unsure') return { do: 'tell', text: '上次发布结果尚未确认，请重新勾选首次发布的群聊后重试' }
    return { do: 'publish', body: { ...publish, group_id: chosen[0]!, operation_id: createSupplyV2OperationId() } }
  }
  const left = chosen.filter(id => !has(done, id))
  if (forward) {
    const isSame = left.length === forward.group_ids.length && left.every(id => has(forward.group_ids, id))
    return isSame ? { do: 'forward', body: forward } : { do: 'tell', text: '上次发布结果尚未确认，请恢复原群聊选择后重试' }
  }
  if (!left.length) return { do: 'finish' }
  if (!cardId) return { do: 'tell', text: '首个群聊已发布成功，但未返回卡片编号，请返回列表刷新后复制转发' }
  const body = buildForwardBody({ card: { cardId, entryId: '' }, groupIds: left, isOwner: true })
  return { do: 'forward', body: { ...body, operation_id: createSupplyV2OperationId() } }
}

/** The server has taken the card, and tells its number. */
export function afterPublishing(publication: Publication, body: PublishBody, data: unknown): Publication {
  const { cardId, payload } = readCard({ data })
  return { ...publication, publish: body, state: 'published', cardId: cardId || (payload.id as Id | undefined) || '', done: [body.group_id] }
}

/** The server has answered for each of the groups. */
export const afterForwarding = (publication: Publication, { done }: ForwardOutcome): Publication =>
  ({ ...publication, forward: undefined, done: [...publication.done, ...done.filter(id => !has(publication.done, id))] })

/** What was refused wasn't done, and the person is free to choose again; without an answer the same has to go out once more. */
export function afterFailure(publication: Publication, step: Step, error: unknown): Publication {
  if (step.do === 'publish') return { ...publication, publish: step.body, state: isRefusal(error) ? 'new' : 'unsure' }
  if (step.do === 'forward') return { ...publication, forward: isRefusal(error) ? undefined : step.body }
  return publication
}
