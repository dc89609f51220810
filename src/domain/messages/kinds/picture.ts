import { defineKind } from '../kind'

declare module '../kind' {
  interface MessageKinds {
    picture: NoData
  }
}

/** Message type 3. The content is the picture's URL. */
export default defineKind<'picture'>({
  previewTexts: { 3: '[图片]' },
  body: () => import('../bodies/PictureBody.vue'),
  canBeQuoted: true,
  canWithdraw: true,
})
