import type { LatestVersion } from '@/api/version'
import { createRoutes } from './routes'
import { formatTime } from './world/time'

export const routes = createRoutes()

routes.public.get<LatestVersion>('app/version/latest', ({ world }) => ({
  data: { ...world.release, update_time: formatTime(world.startedAt - 12 * 86400) },
}))
