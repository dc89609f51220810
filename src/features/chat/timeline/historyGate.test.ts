import { expect, test } from 'vitest'
import { createHistoryGate } from './historyGate'

test('on the way up older messages are asked for once', () => {
  const gate = createHistoryGate()
  const ask = (...distances: number[]) => distances.map(distance => gate.approach(distance, false))
  expect(ask(900, 390, 20, 430, 20)).toEqual([false, true, false, false, false])
  expect(gate.approach(900, true)).toBe(false)
  expect(ask(300, 500, 300)).toEqual([false, false, true])
  gate.reopen()
  expect(ask(0)).toEqual([true])
})
