/** Splits a text at its topics, such as #自建机房. */
export const parseContent = (text: string) =>
  text.split(/(#[^\s#，。！？、；]+)/).filter(Boolean).map(part => ({ text: part, isTopic: part.length > 1 && part.startsWith('#') }))
