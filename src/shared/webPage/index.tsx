import { useEffect, useRef, useState } from 'react'
import { router, useBackGuard } from '@/core/router'
import { PageFrame } from '@/ui/PageFrame'
import { LoadErrorView } from '@/ui/states'
import styles from './WebPage.module.css'

export const isWebAddress = (address: string) => /^https?:\/\//i.test(address) && URL.canParse(address)

/**
 * The page may run its scripts, but it can neither replace the app nor open other apps: for that a frame needs
 * "allow-popups" or "allow-top-navigation". A page of the app's own origin gets no origin at all, or it could
 * reach into the app and lift these limits.
 */
function sandboxFor(address: string): string {
  const isForeign = new URL(address).origin !== location.origin
  return `allow-scripts allow-forms${isForeign ? ' allow-same-origin' : ''}`
}

/** A frame tells nobody that its page could not be fetched, so the same address is asked a second time. */
async function isReachable(address: string): Promise<boolean> {
  try {
    await fetch(address, { mode: 'no-cors', method: 'HEAD', credentials: 'omit' })
    return true
  } catch {
    return false
  }
}

function WebPage({ address }: { address: string }) {
  const [attempt, setAttempt] = useState(0)
  const [isLoading, setLoading] = useState(true)
  const [failed, setFailed] = useState(false)
  const steps = useFrameSteps()

  // biome-ignore lint/correctness/useExhaustiveDependencies: each attempt asks anew
  useEffect(() => {
    let isNewest = true
    isReachable(address).then((reachable) => {
      if (isNewest && !reachable) setFailed(true)
    })
    return () => {
      isNewest = false
    }
  }, [address, attempt])

  useBackGuard(() => !steps.goBack())

  const retry = () => {
    setFailed(false)
    setLoading(true)
    setAttempt((count) => count + 1)
  }
  return (
    <PageFrame title="活动" fixed testId="web-page">
      {failed ? (
        <LoadErrorView title="活动页加载失败" onRetry={retry} />
      ) : (
        <>
          {isLoading && <span className={styles.progress} role="progressbar" aria-label="正在加载" />}
          <iframe
            key={attempt}
            className={styles.frame}
            src={address}
            title="活动"
            sandbox={sandboxFor(address)}
            referrerPolicy="no-referrer"
            onLoad={() => {
              setLoading(false)
              steps.noteLoad()
            }}
          />
        </>
      )}
    </PageFrame>
  )
}

/**
 * Counts how far the frame has gone from its first page. Its steps stand in the tab's own history, and its address
 * can't be read: a load that made the history longer is a step on, one that didn't is a step back.
 */
function useFrameSteps() {
  const state = useRef({ depth: -1, length: 0 })
  return {
    noteLoad() {
      const { depth, length } = state.current
      const isStepOn = depth < 0 || history.length > length
      state.current = { depth: isStepOn ? depth + 1 : Math.max(0, depth - 1), length: history.length }
    },
    /** False when the frame shows its first page. */
    goBack(): boolean {
      if (state.current.depth <= 0) return false
      history.back()
      return true
    },
  }
}

/** Opens a page of the web inside the app. Other addresses, such as "javascript:", open nothing. */
export async function openWebPage(address: string): Promise<void> {
  const trimmed = address.trim()
  if (isWebAddress(trimmed)) await router.pushPage(<WebPage address={trimmed} />)
}
