import type { World } from '.'

/**
 * What one family of calls remembers, filled when somebody first asks for it. Nobody else has to know of it:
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
