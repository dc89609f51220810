const codeOf = (page: Document) => page.querySelector('script[type=module]')?.getAttribute('src')

/** Names the app that runs: no two builds have the same. */
export const runningVersion = () => codeOf(document)

/** Whether the server has a newer app than the one that runs. The files of the older one may be gone then. */
export async function isOutdated() {
  try {
    const reply = await fetch('/', { cache: 'no-store', signal: AbortSignal.timeout(3000) })
    const served = codeOf(new DOMParser().parseFromString(await reply.text(), 'text/html'))
    return served != null && served !== runningVersion()
  } catch {
    return false // nobody answers
  }
}

/** The open pages come back with it. */
export const startNewVersion = () => location.reload()
