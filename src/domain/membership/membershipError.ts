interface Details {
  /** The endpoint with the invalid reply, and the invalid field. */
  endpoint?: string
  field?: string
}

/** An error in the membership service. The message is shown to the user. */
export class MembershipClientError extends Error {
  readonly endpoint
  readonly field

  constructor(
    readonly code: string,
    message: string,
    { endpoint, field }: Details = {},
  ) {
    super(message)
    this.endpoint = endpoint
    this.field = field
  }
}

/** Throws an error about a reply that could cause wrong charges or rights. */
export function throwInvalidReply(endpoint: string, field: string): never {
  throw new MembershipClientError('MEMBERSHIP_SCHEMA_MISMATCH', '会员服务数据异常，请稍后重试', { endpoint, field })
}
