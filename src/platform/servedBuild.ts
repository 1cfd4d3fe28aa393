const PATIENCE_MS = 5000

/** Its name holds a hash of everything that the build is made of. */
const firstFileOf = (page: Document) => page.querySelector('script[type=module][src]')?.getAttribute('src')

/**
 * What a reload would bring: the build that runs here, another one, or nothing, since the server doesn't answer. A server
 * that was renewed has no more files of the old build.
 */
export async function askServedBuild(): Promise<'same' | 'other' | undefined> {
  try {
    const answer = await fetch('/', { cache: 'no-store', signal: AbortSignal.timeout(PATIENCE_MS) })
    const served = firstFileOf(new DOMParser().parseFromString(await answer.text(), 'text/html'))
    // a network that wants a sign-in of its own answers with its own page
    if (!answer.ok || !served) return undefined
    return served === firstFileOf(document) ? 'same' : 'other'
  } catch (error) {
    console.debug(error)
    return undefined
  }
}

export const reloadApp = () => window.location.reload()
