/**
 * An error in the membership service. The message is shown to the user. After an invalid reply, `endpoint` and `field`
 * say where.
 */
export class MembershipClientError extends Error {
  constructor(
    readonly code: string,
    message: string,
    readonly endpoint?: string,
    readonly field?: string,
  ) {
    super(message)
  }
}

/** Throws an error about a reply that could cause wrong charges or rights. */
export function throwInvalidReply(endpoint: string, field: string): never {
  throw new MembershipClientError('MEMBERSHIP_SCHEMA_MISMATCH', '会员服务数据异常，请稍后重试', endpoint, field)
}
