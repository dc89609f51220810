import type { Chat } from '@/domain/messages/chat'
import type { RoomExtra } from './extra'

const files = import.meta.glob<RoomExtra>('./extras/*.ts', { eager: true, import: 'default' })

const allExtras = Object.values(files).sort((one, other) => (one.order ?? 0) - (other.order ?? 0))

export const getExtras = ({ kind }: Chat) => allExtras.filter(extra => extra.in.includes(kind))
