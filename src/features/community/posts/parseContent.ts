/** Splits a text at its topics, such as #自建机房. */
export const parseContent = (text: string) =>
  text
    .split(/(#[^\s#，。！？、；]+)/) // because of the parentheses, every second part is a match
    .map((part, index) => ({ text: part, isTopic: index % 2 === 1 }))
    .filter(part => part.text)
