import { createApp } from 'vue'
import type { Component } from 'vue'

/** Shows something that finds its place over all pages by itself, until it says that it is `closed`. */
export function showOverPages(component: Component, props: object) {
  const shown = createApp(component, { ...props, onClosed: () => shown.unmount() })
  shown.mount(document.createElement('div'))
}
