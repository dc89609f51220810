import { defineKind } from '../kind'

declare module '../kind' {
  interface MessageKinds { order: undefined }
}

export default defineKind<'order'>({
  previewTexts: { 5: '[订单]', 6: '[退款单]' },
  showsText: 'in the room',
  formatContent: (type, id) => `${type === 5 ? '订单' : '退款单'} ${id}`,
  canCopy: true,
  canWithdraw: true,
})
