import { createApp } from 'vue'
import type { Component } from 'vue'

/** Mounts a component that places itself over all pages, until it emits `closed`. */
export function showOverPages(component: Component, props: object) {
  const shown = createApp(component, { ...props, onClosed: () => shown.unmount() })
  shown.mount(document.createElement('div'))
}
