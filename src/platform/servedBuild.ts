const PATIENCE_MS = 5000

/** The name of this file contains a hash of the whole build. */
const firstFileOf = (page: Document) => page.querySelector('script[type=module][src]')?.getAttribute('src')

/**
 * Whether a reload would load this build or another one; undefined when the server doesn't answer. After an update the
 * server no longer has the old build's files.
 */
export async function askServedBuild(): Promise<'same' | 'other' | undefined> {
  try {
    const answer = await fetch('/', { cache: 'no-store', signal: AbortSignal.timeout(PATIENCE_MS) })
    const served = firstFileOf(new DOMParser().parseFromString(await answer.text(), 'text/html'))
    // the page may come from a network that wants people to sign in first
    if (!answer.ok || !served) return undefined
    return served === firstFileOf(document) ? 'same' : 'other'
  } catch (error) {
    console.debug(error)
    return undefined
  }
}

export const reloadApp = () => window.location.reload()
