import type { World } from '.'

/**
 * Data of one family, created on first use. Each world has its own:
 *
 *   const beans = worldState('beans', (world) => seedBeans(world.now()))
 *   routes.get('…', ({ world }) => beans.of(world))
 */
export const worldState = <Value>(key: string, seed: (world: World) => Value) => ({
  of(world: World): Value {
    if (!world.states.has(key)) world.states.set(key, seed(world))
    return world.states.get(key) as Value
  },
})

/**
 * Like `worldState`, with separate data for each user or record, by id:
 *
 *   export const growthOf = worldStateById('growth', (uid): Entry[] => [])
 *   growthOf(world, user.uid)
 */
export function worldStateById<Value, Id = number>(key: string, seed: (id: Id, world: World) => Value) {
  const valuesState = worldState(key, () => new Map<Id, Value>())
  return (world: World, id: Id) => {
    const values = valuesState.of(world)
    if (!values.has(id)) values.set(id, seed(id, world))
    return values.get(id)!
  }
}
