import { createRoutes } from './routes'

export const routes = createRoutes()

routes.open.get('app/version/latest', ({ world }) => ({ data: world.release }))
