import { useLayoutEffect, useRef, useState } from 'react'
import { router, useBackGuard } from '@/core/router'
import { frameAddress, listenToFrame, tellFrame } from '@/shared/frames'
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

function WebPage({ address }: { address: string }) {
  const [attempt, setAttempt] = useState(0)
  const [isLoading, setLoading] = useState(true)
  const [failed, setFailed] = useState(false)
  const steps = useRef(countFrameSteps())

  const frame = useRef<HTMLIFrameElement>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: each attempt has a frame of its own
  useLayoutEffect(() => {
    const element = frame.current
    if (!element) return
    return listenToFrame(element, ({ ready, loaded, unreachable }) => {
      if (ready) tellFrame(element, { visit: { address, sandbox: sandboxFor(address) } })
      if (unreachable) setFailed(true)
      if (!loaded) return
      setLoading(false)
      steps.current.noteLoad()
    })
  }, [address, attempt, failed])

  useBackGuard(() => !steps.current.goBack())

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
          {/* the app's own page around the other site's */}
          <iframe
            key={attempt}
            ref={frame}
            className={styles.frame}
            src={frameAddress('web')}
            title="活动"
            sandbox="allow-scripts allow-forms allow-same-origin"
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
function countFrameSteps() {
  let depth = -1
  let length = 0
  return {
    noteLoad() {
      const isStepOn = depth < 0 || history.length > length
      depth = isStepOn ? depth + 1 : Math.max(0, depth - 1)
      length = history.length
    },
    /** False when the frame shows its first page. */
    goBack(): boolean {
      if (depth <= 0) return false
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
