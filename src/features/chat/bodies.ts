import { markRaw, shallowReactive } from 'vue'
import type { Component } from 'vue'
import type { MessageRecord } from '@/api/chats'
import { readContent } from '@/domain/messages/content'
import type { KindName } from '@/domain/messages/kind'
import { kindNamed } from '@/domain/messages/kinds'
import { awaitPart, bringPart } from '@/ui/laterParts'

/** Components that render the message kinds. Each loads with its first message, or when a room opens. */
const bodies = shallowReactive(new Map<KindName, Component>())
const loading = new Map<KindName, Promise<unknown>>()

/** While this is undefined, the row shows the message's preview text. */
export const bodyOf = (kind: KindName) => bodies.get(kind)

/** Whether the preview text is only a placeholder. */
export const hasBody = (kind: KindName) => kindNamed(kind).body !== undefined

const load = async (kind: KindName) => bodies.set(kind, markRaw((await kindNamed(kind).body!()).default))

/** For a tap on the preview text: loads the component, and shows an error if that fails. */
export const loadTappedBody = (kind: KindName) => bringPart(() => load(kind))

function loadBody(kind: KindName) {
  if (!hasBody(kind) || bodies.has(kind)) return undefined
  const pending = loading.get(kind) ?? awaitPart(() => load(kind))
  loading.set(kind, pending)
  return pending
}

/** Milliseconds. On a slow connection, messages don't wait longer for their components. */
const BODIES_TIMEOUT = 2000

/** Loads the components before their messages are shown, so that no row changes its height later. */
export async function loadBodies(sources: readonly MessageRecord[]) {
  const missing = [...new Set(sources.map(source => readContent(source).kind))].map(loadBody).filter(Boolean)
  if (missing.length) await Promise.race([Promise.all(missing), new Promise(resolve => setTimeout(resolve, BODIES_TIMEOUT))])
}
