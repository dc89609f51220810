import { expect, test } from 'vitest'
import { getItemError, readForm, textKinds } from './merchantForm'
import type { FormItem } from './merchantForm'

const item = (
  kind: FormItem['kind'],
  value: FormItem['value'],
  textKind: number = textKinds.any,
  required = true,
): FormItem => ({
  kind,
  value,
  textKind,
  required,
  key: 'key',
  label: '机房',
  placeholder: '',
  options: [],
  maxPictures: 9,
})

test.each<[string | undefined, FormItem]>([
  ['请填写机房', item('texts', ' ')],
  ['请填写机房', item('checkboxs', '')],
  ['请选择机房', item('timeranges', '')],
  ['请选择机房', item('dateranges', [])],
  ['请填写大于0的机房', item('texts', '', textKinds.positiveNumber)],
  [undefined, item('texts', '十二', textKinds.positiveNumber)], // only numbers up to 0 are refused
  ['请填写正确的机房', item('texts', '', textKinds.mobile)],
  ['请填写正确的机房', item('texts', 'a@b', textKinds.email, false)],
  [undefined, item('texts', 'he.yi@mail.example', textKinds.email)],
  [undefined, item('texts', '', textKinds.email, false)],
  ['请填写正确的机房', item('texts', '330110199013011234', textKinds.identityCard)], // month 13
  [undefined, item('texts', '33011019901201123x', textKinds.identityCard)],
  ['请上传机房', item('uploadPicture', [])],
  ['图片还在上传，请稍候', { ...item('uploadPicture', [], textKinds.any, false), uploading: true }],
  [undefined, item('uploadPicture', [], textKinds.any, false)],
  [undefined, item('radios', '')], // never checked, because the first option is the default
])("checks a field of the shop's own form: %s", (error, field) => expect(getItemError(field)).toBe(error))

test("the shop's own form starts with its defaults, in its order", () => {
  const now = new Date('2026-06-18T09:41:00').getTime()
  const record = (
    name: FormItem['kind'],
    timestamp: number,
    valConfig?: { tabVal: number; tabData?: number; specifyDate?: string | string[] },
  ) => ({
    name,
    key: name,
    timestamp,
    titleConfig: { value: name },
    titleShow: { val: false },
    valConfig,
    wordsConfig: { list: [{ val: '一' }, { val: '二' }] },
  })
  // `timestamp` gives the order. `tabVal` 0: there is a default. `tabData` 0: it is the current time, 1: `specifyDate`.
  const form = readForm(
    {
      a: record('timeranges', 5, { tabVal: 0, tabData: 1, specifyDate: ['09:00', '18:00'] }),
      b: record('dates', 2, { tabVal: 0, tabData: 0 }),
      c: record('times', 3, { tabVal: 1, tabData: 0 }),
      d: record('dateranges', 4, { tabVal: 0, tabData: 0 }),
      e: record('radios', 1),
    },
    now,
  )
  expect(form.map(({ value }) => value)).toEqual([
    '一',
    '2026-06-18',
    '',
    ['2026-06-18', '2026-06-18'],
    '09:00 - 18:00',
  ])
})
