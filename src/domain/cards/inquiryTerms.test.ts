import { expect, test } from 'vitest'
import { readFacts } from './facts'
import { describeChangedRows, getChangedRows, getInquiryRows } from './inquiryTerms'

const getRows = (changes: object = {}, validity?: string) =>
  getInquiryRows(
    readFacts(
      {
        market_category_name: 'GPU',
        market_product_name: 'H100',
        description: '要原厂',
        quantity: '100张',
        ...changes,
      },
      'inquiry',
    ),
    validity,
  )

test('tells what the owner has changed, also if the draft comes from the order hall, which has fewer rows', () => {
  const inHall = { rows: getRows() }
  const describeChanges = (...now: Parameters<typeof getRows>) =>
    describeChangedRows(getChangedRows(inHall, { rows: getRows(...now), version: '1' }))
  expect(describeChanges({ condition_type: '全新' }, '01-05 20:51')).toBe('')
  expect(describeChanges({ description: '', quantity: '5张' })).toBe('描述已删除，数量由100张改为5张')
})
