const pinyinCollator = new Intl.Collator('zh-Hans-CN')
/** The first character of each pinyin letter, in pinyin order. */
const firstCharacters = [...'吖八嚓咑妸发旮哈丌咔垃呣拏喔妑七呥仨他屲夕丫帀']
const letters = 'ABCDEFGHJKLMNOPQRSTWXYZ' // no pinyin begins with I, U or V

/** Initial letter of a name in pinyin. #: none. */
export function getPinyinInitial(name: string) {
  const [character = ''] = name.trim().toUpperCase()
  if (/[A-Z]/.test(character)) return character
  if (!/\p{Script=Han}/u.test(character)) return '#'
  const index = firstCharacters.findLastIndex(first => pinyinCollator.compare(first, character) <= 0)
  return letters[index] ?? 'A' // marks such as 々 come before all letters
}

/** Sorts names by initial letter, then by pinyin. */
export const compareNames = (one: string, other: string) =>
  getPinyinInitial(one).localeCompare(getPinyinInitial(other)) || pinyinCollator.compare(one, other)
