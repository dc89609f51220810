import { expect, test } from 'vitest'
import { buildChatReportPayload, validateChatReportDraft } from './chatReport'

const report = { targetId: '12', reason: '诈骗欺诈', description: '' }

test.each([
  [{}, ''],
  [{ reason: '' }, '请选择投诉原因'],
  [{ targetId: '0' }, '群聊信息缺失，请返回重试'],
  [{ targetId: '1.5' }, '群聊信息缺失，请返回重试'],
  [{ targetId: 'a1b2', reportType: 'private_user' }, '用户信息缺失，请返回重试'],
])('validates a report with %j: %s', (fields, problem) => {
  expect(validateChatReportDraft({ ...report, ...fields })).toBe(problem)
})

test('sends only the fields that the user has filled in, and at most 200 characters of the description', () => {
  expect(buildChatReportPayload({ ...report, targetId: ' 12 ', description: '  ' })).toEqual({
    report_type: 'group_chat',
    target_id: 12,
    reason: '诈骗欺诈',
  })
  expect(
    buildChatReportPayload({
      ...report,
      reportType: 'private_user',
      description: ` ${'刷'.repeat(210)}`,
      imagePath: '/uploads/1.png',
    }),
  ).toEqual({
    report_type: 'private_user',
    target_id: 12,
    reason: '诈骗欺诈',
    description: '刷'.repeat(200),
    evidence_url: '/uploads/1.png',
  })
})
