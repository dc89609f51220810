import type { Chat } from '@/domain/messages/chat'
import type { RoomExtra } from './extra'

const files = import.meta.glob<RoomExtra>('./extras/*.ts', { eager: true, import: 'default' })

const allExtras = Object.values(files).sort((one, other) => (one.order ?? 0) - (other.order ?? 0))

/** The files in `extras/` for this kind of chat. Each adds a feature to the room, such as the announcement. */
export const getExtras = ({ kind }: Chat) => allExtras.filter(extra => extra.in.includes(kind))
