import type { KindName, MessageKind } from './kind'

/** Every kind of message, by its name. A new one is a new file in `kinds/`; nothing else lists them. */
const files = import.meta.glob<MessageKind>('./kinds/*.ts', { eager: true, import: 'default' })
const kinds = new Map(Object.entries(files).map(([path, kind]) => [path.slice('./kinds/'.length, -'.ts'.length), kind]))

const names = new Map([...kinds].flatMap(([name, { types }]) => Object.keys(types).map(type => [Number(type), name as KindName])))

export const kindOfType = (type: number): KindName => names.get(type) ?? 'unknown'

export const kindNamed = (name: KindName): MessageKind => kinds.get(name) ?? { types: {} }

/** What stands for a message where there is one line, unless its own words do. */
export const labelOfType = (type: number) => kindNamed(kindOfType(type)).types[type] || '[消息]'
