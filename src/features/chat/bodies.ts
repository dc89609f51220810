import { markRaw, shallowReactive } from 'vue'
import type { Component } from 'vue'
import type { MessageRecord } from '@/api/chats'
import { readContent } from '@/domain/messages/content'
import type { KindName } from '@/domain/messages/kind'
import { kindNamed } from '@/domain/messages/kinds'
import { awaitPart, bringPart } from '@/ui/laterParts'

/** What draws the messages of a kind. Its code comes with the first of them, or when a room opens. */
const bodies = shallowReactive(new Map<KindName, Component>())
const loading = new Map<KindName, Promise<unknown>>()

/** Until it is there, the row shows the words that stand for the message. */
export const bodyOf = (kind: KindName) => bodies.get(kind)

/** Whether the words only stand in for what is still to come. */
export const isAwaited = (kind: KindName) => kindNamed(kind).body !== undefined

const load = async (kind: KindName) => bodies.set(kind, markRaw((await kindNamed(kind).body!()).default))

/** For who doesn't wait, and taps on the words. */
export const bringBody = (kind: KindName) => bringPart(() => load(kind))

function loadBody(kind: KindName) {
  if (!isAwaited(kind) || bodies.has(kind)) return undefined
  const coming = loading.get(kind) ?? awaitPart(() => load(kind))
  loading.set(kind, coming)
  return coming
}

/** In ms. A bad line may bring the messages before what draws them. */
const PATIENCE = 2000

/** For messages that are about to be shown, so that none changes its height later. */
export async function loadBodies(sources: readonly MessageRecord[]) {
  const missing = [...new Set(sources.map(source => readContent(source).kind))].map(loadBody).filter(Boolean)
  if (missing.length) await Promise.race([Promise.all(missing), new Promise(resolve => setTimeout(resolve, PATIENCE))])
}
