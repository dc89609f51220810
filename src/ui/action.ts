import type { Component } from 'vue'

/** Something that can be done with what is shown: on a card's foot, or in a menu. */
export interface Action {
  label: string
  icon?: Component
  /** `accent` for the first action on what is somebody else's, `danger` for 删除 alone. */
  kind?: 'accent' | 'danger'
  /** It is being done. */
  busy?: boolean
  run: () => unknown
}
