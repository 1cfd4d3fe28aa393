import { useLayoutEffect, useRef, useState } from 'react'
import { router } from '@/core/router'
import { frameAddress, listenToFrame, tellFrame } from '@/shared/frames'
import { PageFrame } from '@/ui/PageFrame'
import { LoadErrorView } from '@/ui/states'
import { createSiteWalk } from './siteWalk'
import styles from './WebPage.module.css'

export const isWebAddress = (address: string) => /^https?:\/\//i.test(address) && URL.canParse(address)

/**
 * The page may run scripts, but it can't replace the app or open other apps: that would need "allow-popups" or
 * "allow-top-navigation". A page of the app's own origin doesn't get "allow-same-origin", because it could reach into
 * the app and remove these limits.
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
      // the frame has the focus if the user has tapped inside
      walk.noteLoad(document.activeElement === element)
    })
  }, [address, attempt, failed, walk])

  const retry = () => {
    setFailed(false)
    setLoading(true)
    setAttempt((count) => count + 1)
  }
  // The back key works by itself, because the site's steps are in the browser's history.
  const goBack = () => (walk.leadBack() ? router.stepBack() : void router.back())
  return (
    <PageFrame title="活动" onBack={goBack} fixed testId="web-page">
      {failed ? (
        <LoadErrorView title="活动页加载失败" onRetry={retry} />
      ) : (
        <>
          {isLoading && <span className={styles.progress} role="progressbar" aria-label="正在加载" />}
          {/* a page of the app, which contains the other site in an inner frame */}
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

/** Opens a web page inside the app. Other URLs, such as "javascript:", are ignored. */
export async function openWebPage(address: string): Promise<void> {
  const trimmed = address.trim()
  if (isWebAddress(trimmed)) await router.pushPage(<WebPage address={trimmed} />, { hasSteps: true })
}
