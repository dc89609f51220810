import { getPlugin } from './plugins'

export interface PermissionsPlugin {
  /** Asks the person, where that is still needed; answers what is refused. */
  request: (wish: { permissions: string[] }) => Promise<{ denied: string[] }>
  openSettings: () => Promise<void>
  /** Tells when the system puts its question, and when the person has answered it. */
  addListener: (moment: 'asked' | 'answered', listener: (told: { permissions: string[] }) => void) => Promise<{ remove: () => unknown }>
}

const getPermissions = () => getPlugin('orvappPermissions')

/** Whether the person allows it. Without the plug-in the system asks by itself, when the thing is used. */
export async function requestPermission(permission: string) {
  try {
    const answer = await getPermissions()?.request({ permissions: [permission] })
    return !answer?.denied.length
  } catch {
    return false
  }
}

/** The app's own page in the system settings. */
export const openAppSettings = async () => getPermissions()?.openSettings()

/** Answers how to stop listening, or nothing on a phone that doesn't tell. */
export function onPermissionPrompt(asked: (permissions: string[]) => void, answered: (permissions: string[]) => void) {
  const plugin = getPermissions()
  if (!plugin) return undefined
  const handles = [
    plugin.addListener('asked', ({ permissions }) => asked(permissions)),
    plugin.addListener('answered', ({ permissions }) => answered(permissions)),
  ]
  return () => { for (const handle of handles) void handle.then(({ remove }) => remove()) }
}
