import type { KindName, MessageKind } from './kind'

/** Each file in `kinds/` describes one kind of message. Its name is the file's. */
const files = import.meta.glob<MessageKind>('./kinds/*.ts', { eager: true, import: 'default' })
const kinds = new Map(Object.entries(files).map(([path, kind]) => [path.slice('./kinds/'.length, -'.ts'.length), kind]))

const kindNamesByType = new Map([...kinds].flatMap(([name, { types }]) => Object.keys(types).map(type => [Number(type), name as KindName])))

export const kindOfType = (type: number): KindName => kindNamesByType.get(type) ?? 'unknown'

export const getKind = (name: KindName): MessageKind => kinds.get(name) ?? { types: {} }

/** Text of a message in one-line previews, unless its own text is shown. */
export const labelOfType = (type: number) => getKind(kindOfType(type)).types[type] || '[消息]'
