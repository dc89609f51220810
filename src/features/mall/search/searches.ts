import { personal } from '@/session/personalStore'

const kept = personal('goods_searches')
const MOST = 20

/** What the person has searched for, the newest first. */
export function readSearches(): string[] {
  const words = kept.get()
  return Array.isArray(words) ? words.filter(word => typeof word === 'string') : []
}

export function rememberSearch(words: string) {
  const text = words.trim()
  if (text) kept.set([text, ...readSearches().filter(other => other !== text)].slice(0, MOST))
}

export const forgetSearches = () => kept.remove()
