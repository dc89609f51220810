import { defineKind } from '../kind'

declare module '../kind' {
  interface MessageKinds {
    /** An inquiry, a purchase or a product that stays as it was sent. */
    supplyCard: undefined
  }
}

export default defineKind<'supplyCard'>({
  types: { 20: '[询价信息]', 21: '[求购信息]', 22: '[商品信息]' },
  body: () => import('../bodies/CardBody.vue'),
  canAnswer: true,
  canWithdraw: true,
})
