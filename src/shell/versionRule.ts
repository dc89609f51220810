import { buildConfig } from '@/session/config'

interface VersionUpdateDecision {
  needUpdate: boolean
  /** Only a patch may wait. */
  isForceUpdate: boolean
}

/** "1.2" counts as 1.2.0, and what isn't a digit doesn't count. */
const readVersion = (version: string) =>
  [0, 1, 2].map(place => Number(version.split('.')[place]?.replaceAll(/\D/g, '')) || 0)

export function getVersionUpdateDecision(installed: string, latest: string): VersionUpdateDecision {
  const old = readVersion(installed)
  const place = readVersion(latest).findIndex((part, at) => part !== old[at])
  const needUpdate = place >= 0 && readVersion(latest)[place]! > old[place]!
  return { needUpdate, isForceUpdate: needUpdate && place < 2 }
}

const getBuildChannel = () => buildConfig.buildChannel.toLowerCase()
const isReviewBuild = () => buildConfig.reviewBuild || ['review', 'audit'].includes(getBuildChannel())

/** The stores refuse an app that offers its own updates while they look at it. */
export const shouldShowUpdatePrompt = () => !isReviewBuild()
