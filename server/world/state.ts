import type { World } from '.'

/**
 * Data of one family, created on first use. Each world has its own:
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
 *   export const growthOf = stateById('growth', (uid): Entry[] => [])
 *   growthOf(world, user.uid)
 */
export function stateById<Value, Id = number>(key: string, seed: (id: Id, world: World) => Value) {
  const valuesState = state(key, () => new Map<Id, Value>())
  return (world: World, id: Id) => {
    const values = valuesState.of(world)
    if (!values.has(id)) values.set(id, seed(id, world))
    return values.get(id)!
  }
}
