import { buildConfig } from '@/session/config'

/** "1.2" counts as 1.2.0. Everything but digits is ignored. */
const readVersion = (version: string) =>
  [0, 1, 2].map(place => Number(version.split('.')[place]?.replaceAll(/\D/g, '')) || 0)

/** Only a patch is optional. */
export function getVersionUpdateDecision(installed: string, latest: string) {
  const old = readVersion(installed)
  const place = readVersion(latest).findIndex((part, at) => part !== old[at])
  const needUpdate = place >= 0 && readVersion(latest)[place]! > old[place]!
  return { needUpdate, isForceUpdate: needUpdate && place < 2 }
}

/** App stores reject apps that offer their own updates during the review. */
export const shouldShowUpdatePrompt = () => !buildConfig.reviewBuild && !['review', 'audit'].includes(buildConfig.buildChannel.toLowerCase())
