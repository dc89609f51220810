import type { Loaded } from './useLoad'

/**
 * The text of a picker whose options are still loading, have failed to load, or don't exist. `name` is that of the
 * options: 品牌.
 */
export function getNoOptionsText({ data, problem }: Pick<Loaded<unknown>, 'data' | 'problem'>, name: string) {
  if (problem) return `${name}加载失败，请稍后重试`
  return data === undefined ? `${name}加载中` : `暂无${name}`
}
