import { expect, test } from 'vitest'
import { afterFailure, afterForwarding, afterPublishing, beginPublication, nextStep } from './publication'
import type { Publication, Step } from './publication'

const LOST = '请求失败'
const REFUSED = { status: 400, message: '你已被禁言', msg: '' }

/** What the server makes of a step: a card's number, groups that fail, a refusal or no answer at all. */
type Answer = { card: number | undefined } | { failed: number[] } | typeof LOST | typeof REFUSED

function take(publication: Publication, step: Step, answer: Answer) {
  if (answer === LOST || answer === REFUSED) return afterFailure(publication, step, answer)
  if (step.do === 'publish' && 'card' in Object(answer)) return afterPublishing(publication, step.body, { card: { id: (answer as { card: number }).card } })
  if (step.do !== 'forward') throw new Error(`${step.do} has another answer`)
  const { failed } = answer as { failed: number[] }
  return afterForwarding(publication, { done: step.body.group_ids.filter(id => !failed.includes(Number(id))), failed: [] })
}

/** Each row is one confirmation after another: the ticked groups, what is done then, and what comes of it. A letter names an operation id. */
test.each<[string, [chosen: number[], step: string, answer?: Answer][]]>([
  ['one group', [
    [[1], 'a publish 1', { card: 5 }],
    [[1], 'finish'],
  ]],
  ['three groups', [
    [[1, 2, 3], 'a publish 1', { card: 5 }],
    [[2, 3], 'b forward 5 to 2,3', { failed: [] }],
    [[], 'finish'],
  ]],
  ['a group fails: the rest gets a new request', [
    [[1, 2, 3], 'a publish 1', { card: 5 }],
    [[2, 3], 'b forward 5 to 2,3', { failed: [3] }],
    [[3], 'c forward 5 to 3', { failed: [] }],
  ]],
  ['the answer to the first group is lost: the same goes out again', [
    [[1, 2], 'a publish 1', LOST],
    [[2], '上次发布结果尚未确认，请重新勾选首次发布的群聊后重试'],
    [[2, 1], 'a publish 1', { card: 5 }],
    [[2], 'b forward 5 to 2', { failed: [] }],
  ]],
  ['the answer to the copies is lost: only the same groups may go on', [
    [[1, 2, 3], 'a publish 1', { card: 5 }],
    [[2, 3], 'b forward 5 to 2,3', LOST],
    [[2, 3, 4], '上次发布结果尚未确认，请恢复原群聊选择后重试'],
    [[2], '上次发布结果尚未确认，请恢复原群聊选择后重试'],
    [[3, 2], 'b forward 5 to 2,3', { failed: [] }],
    [[4], 'c forward 5 to 4', { failed: [] }],
  ]],
  ['the first group refuses: another one can be the first', [
    [[1, 2], 'a publish 1', REFUSED],
    [[1, 2], 'a publish 1', REFUSED],
    [[2], 'b publish 2', LOST],
    [[2], 'b publish 2', { card: 5 }],
  ]],
  ['the copies are refused: the groups can be changed', [
    [[1, 2, 3], 'a publish 1', { card: 5 }],
    [[2, 3], 'b forward 5 to 2,3', REFUSED],
    [[2], 'c forward 5 to 2', { failed: [] }],
  ]],
  ['the server doesn\'t tell the card\'s number', [
    [[1, 2], 'a publish 1', { card: undefined }],
    [[2], '首个群聊已发布成功，但未返回卡片编号，请返回列表刷新后复制转发'],
  ]],
])('publishing in several groups: %s', (_, confirmations) => {
  const ids: string[] = []
  const tell = (step: Step) => {
    if (step.do === 'finish') return 'finish'
    if (step.do === 'tell') return step.text
    if (!ids.includes(step.body.operation_id)) ids.push(step.body.operation_id)
    const letter = 'abc'[ids.indexOf(step.body.operation_id)]
    return step.do === 'publish' ? `${letter} publish ${step.body.group_id}` : `${letter} forward ${step.body.card_id} to ${step.body.group_ids.join(',')}`
  }
  let publication = beginPublication({ group_id: 1 })
  for (const [chosen, expected, answer] of confirmations) {
    const step = nextStep(publication, chosen)
    expect(tell(step)).toBe(expected)
    if (answer) publication = take(publication, step, answer)
  }
})
