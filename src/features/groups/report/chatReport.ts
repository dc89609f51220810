import type { ChatReportPayload } from '@/api/groupMessages'

/** The server stores these texts. */
export const GROUP_REPORT_REASONS = [
  '违法违规（涉黄、涉政、涉恐等）',
  '诈骗欺诈',
  '广告骚扰',
  '传播不良信息',
  '恶意刷屏/辱骂',
  '其他问题',
] as const

export const MAX_DESCRIPTION_LENGTH = 200

interface ChatReport {
  /** "private_user", or anything else for a group. */
  reportType?: string
  targetId?: string
  reason: string
  description: string
  /** URL of the uploaded picture. */
  imagePath?: string
}

export const isUserReport = ({ reportType }: Pick<ChatReport, 'reportType'>) => reportType === 'private_user'

function readTargetId({ targetId }: Pick<ChatReport, 'targetId'>) {
  const id = Number(targetId?.trim() || 0)
  return Number.isSafeInteger(id) && id > 0 ? id : 0
}

/** Error message for the first missing field. Empty if the report is complete. */
export function validateChatReportDraft(report: Pick<ChatReport, 'reportType' | 'targetId' | 'reason'>) {
  if (!readTargetId(report)) return isUserReport(report) ? '用户信息缺失，请返回重试' : '群聊信息缺失，请返回重试'
  return report.reason ? '' : '请选择投诉原因'
}

export function buildChatReportPayload(report: ChatReport): ChatReportPayload {
  const description = report.description.trim().slice(0, MAX_DESCRIPTION_LENGTH)
  return {
    report_type: isUserReport(report) ? 'private_user' : 'group_chat',
    target_id: readTargetId(report),
    reason: report.reason,
    ...(description && { description }),
    ...(report.imagePath && { evidence_url: report.imagePath }),
  }
}
