import { isRecord } from '@/domain/fields'
import type { Fields } from '@/domain/fields'

interface Details {
  /** Which answer was not as expected, and what in it. */
  endpoint?: string
  field?: string
}

/** What went wrong with a membership; the message is for the person. */
export class MembershipClientError extends Error {
  readonly endpoint
  readonly field

  constructor(readonly code: string, message: string, { endpoint, field }: Details = {}) {
    super(message)
    this.endpoint = endpoint
    this.field = field
  }
}

/**
 * Reads an answer that decides about money and rights: what isn't exactly as expected is no answer at all.
 * Everything here fails with the same words for the person, and tells developers which field it was.
 */
export function checkAnswer(endpoint: string) {
  const fail = (field: string): never => {
    throw new MembershipClientError('MEMBERSHIP_SCHEMA_MISMATCH', '会员服务数据异常，请稍后重试', { endpoint, field })
  }

  function whole(value: unknown, field: string, least = 1): number {
    const text = typeof value === 'string' ? value.trim() : value
    const isNumeric = typeof text === 'number' || (typeof text === 'string' && /^[+-]?\d+(\.\d*)?(e[+-]?\d+)?$/i.test(text))
    const number = isNumeric ? Number(text) : Number.NaN
    return Number.isSafeInteger(number) && number >= least ? number : fail(field)
  }

  const record = (value: unknown, field: string): Fields => isRecord(value) ? value : fail(field)

  return {
    fail,
    record,
    whole,
    /** The decimal text of an id, however it came. */
    id: (value: unknown, field: string) => String(whole(value, field)),
    text: (value: unknown, field: string): string => typeof value === 'string' && value.trim() ? value.trim() : fail(field),
    /** An amount in yuan with two decimals. Only texts are exact. */
    yuan(value: unknown, field: string): string {
      const [, yuan, cents = ''] = (typeof value === 'string' && /^(0|[1-9]\d*)(?:\.(\d{1,2}))?$/.exec(value.trim())) || fail(field)
      return `${yuan}.${cents.padEnd(2, '0')}`
    },
    data(reply: unknown): unknown {
      const envelope = record(reply, 'envelope')
      return envelope.status === 200 && 'data' in envelope ? envelope.data : fail('envelope.data')
    },
  }
}

export const optionalText = (value: unknown) => typeof value === 'string' ? value.trim() : ''
