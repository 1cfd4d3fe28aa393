import { useLayoutEffect, useRef, useState } from 'react'
import { router } from '@/core/router'
import { frameAddress, listenToFrame, tellFrame } from '@/shared/frames'
import { PageFrame } from '@/ui/PageFrame'
import { LoadErrorView } from '@/ui/states'
import { createSiteWalk } from './siteWalk'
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
  const [walk] = useState(() => createSiteWalk())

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
      // a tap in a frame gives it the focus
      walk.noteLoad(document.activeElement === element)
    })
  }, [address, attempt, failed, walk])

  const retry = () => {
    setFailed(false)
    setLoading(true)
    setAttempt((count) => count + 1)
  }
  // The back key needs no help: the site's steps stand in the tab's own history.
  const goBack = () => (walk.leadBack() ? router.stepBack() : void router.back())
  return (
    <PageFrame title="活动" onBack={goBack} fixed testId="web-page">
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

/** Opens a page of the web inside the app. Other addresses, such as "javascript:", open nothing. */
export async function openWebPage(address: string): Promise<void> {
  const trimmed = address.trim()
  if (isWebAddress(trimmed)) await router.pushPage(<WebPage address={trimmed} />, { hasSteps: true })
}
