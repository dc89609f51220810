import { markRaw, shallowReactive } from 'vue'
import type { Component } from 'vue'
import type { MessageRecord } from '@/api/chats'
import { readContent } from '@/domain/messages/content'
import type { KindName } from '@/domain/messages/kind'
import { getKind } from '@/domain/messages/kinds'
import { wait } from '@/platform/wait'
import { loadWithRetries, loadOnTap } from '@/ui/lazyLoading'

/** Components that render the message kinds. Each loads with its first message, or when a room opens. */
const bodies = shallowReactive(new Map<KindName, Component>())
const pendingLoads = new Map<KindName, Promise<unknown>>()

/** While this is undefined, the row shows the message's preview text. */
export const getMessageBody = (kind: KindName) => bodies.get(kind)

/** False for kinds that the row renders as plain text. */
export const hasBody = (kind: KindName) => getKind(kind).body !== undefined

const importBody = async (kind: KindName) => bodies.set(kind, markRaw((await getKind(kind).body!()).default))

/** For a tap on the preview text: loads the component, and shows an error if that fails. */
export const loadTappedBody = (kind: KindName) => loadOnTap(() => importBody(kind))

function loadBody(kind: KindName) {
  if (!hasBody(kind) || bodies.has(kind)) return undefined
  const pending = pendingLoads.get(kind) ?? loadWithRetries(() => importBody(kind))
  pendingLoads.set(kind, pending)
  return pending
}

/** Milliseconds that messages wait for their components on a slow connection. */
const BODIES_TIMEOUT = 2000

/** Loads the components before their messages are shown, so that no row changes its height later. */
export async function loadBodyComponents(records: readonly MessageRecord[]) {
  const kinds = new Set(records.map(record => readContent(record).kind))
  const missing = [...kinds].map(loadBody).filter(Boolean)
  if (missing.length) await Promise.race([Promise.all(missing), wait(BODIES_TIMEOUT)])
}
