import { getPlugin } from './plugins'

export interface PermissionsPlugin {
  /** Asks the user for permissions, if necessary. Resolves with the refused ones. */
  request: (options: { permissions: string[] }) => Promise<{ denied: string[] }>
  openSettings: () => Promise<void>
  /** Reports when the system shows its permission dialog, and when the user has answered it. */
  addListener: (
    eventName: 'asked' | 'answered',
    listener: (event: { permissions: string[] }) => void,
  ) => Promise<{ remove: () => unknown }>
}

const getPermissions = () => getPlugin('orvappPermissions')

/**
 * Resolves with whether the user grants the permission. Without the plug-in, that is assumed: the system asks when the
 * feature is used.
 */
export async function requestPermission(permission: string) {
  try {
    const result = await getPermissions()?.request({ permissions: [permission] })
    return !result?.denied.length
  } catch {
    return false
  }
}

/** Opens the app's page in the system settings. */
export const openAppSettings = async () => getPermissions()?.openSettings()

/** Returns a function that stops listening, or nothing if the phone doesn't report its dialogs. */
export function onPermissionPrompt(
  onAsked: (permissions: string[]) => void,
  onAnswered: (permissions: string[]) => void,
) {
  const plugin = getPermissions()
  if (!plugin) return undefined
  const handles = [
    plugin.addListener('asked', ({ permissions }) => onAsked(permissions)),
    plugin.addListener('answered', ({ permissions }) => onAnswered(permissions)),
  ]
  return () => {
    for (const handle of handles) void handle.then(({ remove }) => remove())
  }
}
