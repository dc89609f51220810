import type { Id } from '@/api/parameters'
import { createOperation } from '@/session/operation'
import { readTime } from '@/ui/formatTime'

interface Plan<Row, Name extends keyof Row> {
  /** The field with its name, by which it is known. */
  name: Name
  add: (merId: Id, row: Row) => Promise<unknown>
  /** What the merchant has, at least all of this name. */
  list: (merId: Id, name: Row[Name]) => Promise<{ data: readonly ({ [Key in Name]: unknown } & { create_time: string })[] }>
}

/** Something new of a merchant's. What is there already is changed plainly: that may arrive twice. */
export const createAdding = <Row, Name extends keyof Row>(key: string, { name, add, list }: Plan<Row, Name>) => createOperation(key, {
  send: async ({ merId, row }: { merId: Id, row: Row }) => Boolean(await add(merId, row)),
  find: async ({ merId, row }, since) =>
    (await list(merId, row[name])).data.some(one => one[name] === row[name] && readTime(one.create_time)!.getTime() >= since) || undefined,
  about: ({ merId }) => merId,
  where: '列表',
  another: ({ row }) => `“${String(row[name])}”已经添加，可以在列表里修改。还要再添加一个吗？`,
})
