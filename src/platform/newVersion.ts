const scriptUrlOf = (page: Document) => page.querySelector('script[type=module]')?.getAttribute('src')

/** Identifies the running build. */
export const runningVersion = () => scriptUrlOf(document)

/** Whether the server has a newer build. The files of the running one may be deleted then. */
export async function isOutdated() {
  try {
    const reply = await fetch('/', { cache: 'no-store', signal: AbortSignal.timeout(3000) })
    const servedUrl = scriptUrlOf(new DOMParser().parseFromString(await reply.text(), 'text/html'))
    return servedUrl != null && servedUrl !== runningVersion()
  } catch {
    return false // the server can't be reached
  }
}

/** The reload restores the open pages. */
export const startNewVersion = () => location.reload()
