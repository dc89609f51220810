import { buildConfig } from '@/session/config'

/** "1.2" counts as 1.2.0. Everything but digits is left out, so "2.0.3-beta1" counts as 2.0.31. */
const parseVersion = (version: string) =>
  [0, 1, 2].map(index => Number(version.split('.')[index]?.replaceAll(/\D/g, '')) || 0)

/** An update is forced, unless only the third number has increased. */
export function getVersionUpdateDecision(installed: string, latest: string) {
  const installedParts = parseVersion(installed)
  const changedIndex = parseVersion(latest).findIndex((part, index) => part !== installedParts[index])
  const needUpdate = changedIndex >= 0 && parseVersion(latest)[changedIndex]! > installedParts[changedIndex]!
  return { needUpdate, isForceUpdate: needUpdate && changedIndex < 2 }
}

/** App stores reject apps that offer their own updates during the review. */
export const shouldShowUpdatePrompt = () =>
  !buildConfig.reviewBuild && !['review', 'audit'].includes(buildConfig.buildChannel.toLowerCase())
