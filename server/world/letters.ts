const chinese = new Intl.Collator('zh-Hans-CN')
/** The first character of each pinyin letter, in pinyin order. */
const starts = [...'啊八嚓哒妸发旮哈讥咔垃妈拏噢妑七呥仨他屲夕丫帀']
const letters = 'ABCDEFGHJKLMNOPQRSTWXYZ'

/** Initial letter of a name in pinyin. #: none. */
export function letterOf(name: string) {
  const [sign = ''] = name.trim().toUpperCase()
  if (/[A-Z]/.test(sign)) return sign
  if (!/\p{Script=Han}/u.test(sign)) return '#'
  return letters[starts.findLastIndex(start => chinese.compare(start, sign) <= 0)] ?? 'A'
}

/** Sorts names by initial letter, then by pinyin. */
export const compareNames = (one: string, other: string) => letterOf(one).localeCompare(letterOf(other)) || chinese.compare(one, other)
