import { useLayoutEffect, useRef, useState } from 'react'
import { frameAddress, listenToFrame, tellFrame } from '@/shared/frames'
import { cssColor } from '@/ui/form/color'
import { reduceHtmlToText } from '@/ui/text/stripHtmlMarkup'
import styles from './ChatHtmlView.module.css'
import { buildChatHtmlDocument } from './chatHtmlDocument'
import { chooseFrameMode, isTooLarge } from './contentChecks'

interface ChatHtmlPageViewProps {
  html: string
  scriptsAllowed: boolean
  /** Called once, when the page is visible. If it is too large, only its text is shown, and this is called at once. */
  onLoaded: () => void
}

const TEXT_COLOR = 0xffb8b1c4
/** Browsers don't report when a frame's page couldn't be loaded. */
const OPENING_LASTS = 10_000

/** The height of the phone's navigation bar, which a frame can't find out. */
const readSafeBottom = () =>
  Number.parseFloat(getComputedStyle(document.documentElement).getPropertyValue('--safe-bottom')) || 0

/** Shows an author's HTML in a frame that fills the available space and scrolls. */
export function ChatHtmlPageView({ html, scriptsAllowed, onLoaded }: ChatHtmlPageViewProps) {
  const frame = useRef<HTMLIFrameElement>(null)
  const [failed, setFailed] = useState(() => isTooLarge(html))
  const tellLoaded = useRef<(() => void) | undefined>(onLoaded)

  useLayoutEffect(() => {
    const markLoaded = () => {
      tellLoaded.current?.()
      tellLoaded.current = undefined
    }
    const element = frame.current
    if (!element) return markLoaded()
    const waiting = setTimeout(() => setFailed(true), OPENING_LASTS)
    const stop = listenToFrame(element, ({ ready, shown }) => {
      if (ready) {
        clearTimeout(waiting)
        const look = { textColor: TEXT_COLOR, introMode: true, pageMode: true, bottomInset: readSafeBottom() }
        tellFrame(element, { page: buildChatHtmlDocument({ html, scriptsAllowed, ...look }) })
      }
      if (shown) markLoaded()
    })
    return () => {
      clearTimeout(waiting)
      stop()
    }
  }, [html, scriptsAllowed])

  if (failed)
    return (
      <p className={styles.pageWords} style={{ color: cssColor(TEXT_COLOR) }}>
        {reduceHtmlToText(html)}
      </p>
    )
  return (
    <iframe
      ref={frame}
      className={styles.page}
      title="角色简介"
      sandbox="allow-scripts"
      src={frameAddress(chooseFrameMode(html, scriptsAllowed, true))}
    />
  )
}
