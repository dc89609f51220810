import type { Component } from 'vue'

/** An action on the foot of a card or in a menu. */
export interface Action {
  label: string
  icon?: Component
  /** An arrow behind the label: the action opens a page with more of what the card shows. */
  caret?: boolean
  /** `accent`: for the first action on another user's record. `danger`: for 删除 only. */
  kind?: 'accent' | 'danger'
  /** The action is running. */
  busy?: boolean
  run: () => unknown
}
