import { defineKind } from '../kind'

declare module '../kind' {
  interface MessageKinds {
    /** A line of the server's own between the messages. It has the type of a text. */
    notice: undefined
  }
}

export default defineKind<'notice'>({ types: {}, speaks: 'everywhere' })
