import type { World } from '.'

/**
 * Data of one family, created on first use. Other files needn't know about it:
 *
 *   const beans = state('beans', (world) => seedBeans(world.now()))
 *   routes.get('…', ({ world }) => beans.of(world))
 */
export const state = <Value>(key: string, seed: (world: World) => Value) => ({
  of(world: World): Value {
    if (!world.states.has(key)) world.states.set(key, seed(world))
    return world.states.get(key) as Value
  },
})

/**
 * The same for each user or record, by id:
 *
 *   export const growthOf = stateOfEach('growth', (uid): Entry[] => [])
 *   growthOf(world, user.uid)
 */
export function stateOfEach<Value, Id = number>(key: string, seed: (id: Id, world: World) => Value) {
  const all = state(key, () => new Map<Id, Value>())
  return (world: World, id: Id) => {
    const known = all.of(world)
    if (!known.has(id)) known.set(id, seed(id, world))
    return known.get(id)!
  }
}
