import { defineKind } from '../kind'

declare module '../kind' {
  interface MessageKinds { picture: undefined }
}

export default defineKind<'picture'>({ previewTexts: { 3: '[图片]' }, body: () => import('../bodies/PictureBody.vue'), canBeQuoted: true, canWithdraw: true })
