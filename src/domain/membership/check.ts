interface Details {
  /** Which reply was not as expected, and what in it. */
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

/** Fails for a reply that would decide wrongly about money or rights. */
export function refuseReply(endpoint: string, field: string): never {
  throw new MembershipClientError('MEMBERSHIP_SCHEMA_MISMATCH', '会员服务数据异常，请稍后重试', { endpoint, field })
}
