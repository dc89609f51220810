const chinese = new Intl.Collator('zh-Hans-CN')
/** The first sign of each letter, in the order of their sounds. */
const starts = [...'啊八嚓哒妸发旮哈讥咔垃妈拏噢妑七呥仨他屲夕丫帀']
const letters = 'ABCDEFGHJKLMNOPQRSTWXYZ'

/** Under which letter people look for a name; # for what has none. */
export function letterOf(name: string) {
  const [sign = ''] = name.trim().toUpperCase()
  if (/[A-Z]/.test(sign)) return sign
  if (!/\p{Script=Han}/u.test(sign)) return '#'
  return letters[starts.findLastIndex(start => chinese.compare(start, sign) <= 0)] ?? 'A'
}

/** As in a telephone book. */
export const compareNames = (one: string, other: string) => letterOf(one).localeCompare(letterOf(other)) || chinese.compare(one, other)
