import type { KindName, MessageKind } from './kind'

/** Each file in `kinds/` describes one kind of message. Its name is the file's. */
const files = import.meta.glob<MessageKind>('./kinds/*.ts', { eager: true, import: 'default' })
const kinds = new Map(Object.entries(files).map(([path, kind]) => [path.slice('./kinds/'.length, -'.ts'.length), kind]))

/** `previewTexts` has an entry for each type of its kind, also for those without a text. */
const kindNamesByType = new Map(
  [...kinds].flatMap(([name, { previewTexts }]) =>
    Object.keys(previewTexts).map(type => [Number(type), name as KindName]),
  ),
)

export const kindOfType = (type: number): KindName => kindNamesByType.get(type) ?? 'unknown'

export const getKind = (name: KindName): MessageKind => kinds.get(name) ?? { previewTexts: {} }

/** Text for one-line previews of messages that don't show their own text, such as [图片]. */
export const getPreviewText = (type: number) => getKind(kindOfType(type)).previewTexts[type] || '[消息]'
