import { defineKind } from '../kind'

declare module '../kind' {
  interface MessageKinds { order: undefined }
}

export default defineKind<'order'>({
  types: { 5: '[订单]', 6: '[退款单]' },
  speaks: 'in the room',
  tell: (type, id) => `${type === 5 ? '订单' : '退款单'} ${id}`,
  canCopy: true,
  canWithdraw: true,
})
