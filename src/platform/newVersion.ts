const findScriptUrl = (page: Document) => page.querySelector('script[type=module]')?.getAttribute('src')

/** The URL of the main script. It contains a hash of the code, so it identifies the running build. */
export const getRunningVersion = () => findScriptUrl(document)

/** Whether the server has a newer build. The files of the running one may be deleted then. */
export async function hasNewVersion() {
  try {
    const reply = await fetch('/', { cache: 'no-store', signal: AbortSignal.timeout(3000) })
    const servedUrl = findScriptUrl(new DOMParser().parseFromString(await reply.text(), 'text/html'))
    return servedUrl != null && servedUrl !== getRunningVersion()
  } catch {
    return false // the server can't be reached
  }
}

/** The reload restores the open pages. */
export const reloadApp = () => location.reload()
