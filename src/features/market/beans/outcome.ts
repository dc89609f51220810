export interface Outcome {
  text: string
  /** The colour. As on the market, it is red for up and green for down. */
  tone?: 'up' | 'down'
}

const winOutcome: Outcome = { text: '胜利', tone: 'up' }
const lossOutcome: Outcome = { text: '落败', tone: 'down' }

/** Outcome of a prediction: `win`, `lose`, or a text by the server, such as 预测正确 or 待开奖. */
export function readOutcome(result: string): Outcome {
  if (/不对|不正确/.test(result)) return lossOutcome
  if (/^win$|[胜赢对]|正确/.test(result)) return winOutcome
  return /^lose$|[败输错]/.test(result) ? lossOutcome : { text: result }
}
