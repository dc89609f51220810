import type { Chat } from '@/domain/messages/chat'
import type { RoomExtra } from './extra'

const files = import.meta.glob<RoomExtra>('./extras/*.ts', { eager: true, import: 'default' })

const all = Object.values(files).sort((one, other) => (one.order ?? 0) - (other.order ?? 0))

export const extrasOf = ({ kind }: Chat) => all.filter(extra => extra.in.includes(kind))
