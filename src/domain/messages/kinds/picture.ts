import { defineKind } from '../kind'

declare module '../kind' {
  interface MessageKinds { picture: undefined }
}

export default defineKind<'picture'>({ types: { 3: '[图片]' }, body: () => import('../bodies/PictureBody.vue'), canAnswer: true, canWithdraw: true })
