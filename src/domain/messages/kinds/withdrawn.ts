import { defineKind } from '../kind'

declare module '../kind' {
  interface MessageKinds {
    /** Somebody took it back. In groups it is a message of its own, whose content names the one that is gone. */
    withdrawn: undefined
  }
}

export default defineKind<'withdrawn'>({ types: { 100: '' }, speaks: 'everywhere' })
