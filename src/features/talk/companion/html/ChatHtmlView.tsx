import { type MouseEvent, type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { useHolder } from '@/core/holders'
import { type ArgbColor, cssColor } from '@/ui/form/color'
import { reduceHtmlToText } from '@/ui/text/stripHtmlMarkup'
import styles from './ChatHtmlView.module.css'
import { CARD_TAP, createHtmlCard } from './htmlCard'
import { screenHeight } from './screenHeight'

export interface ChatHtmlViewProps {
  /** The author's HTML. While it grows, the page is updated without loading again. */
  html: string
  textColor: ArgbColor
  /** The agent's `allow_script`, which is set when its scripts have been reviewed. */
  scriptsAllowed: boolean
  /** The reply is still being written. Its scripts only run when it is complete. */
  growing?: boolean
  /** Higher cards are folded. */
  collapsedMaxHeight: number
  /** For introductions, which may load pictures and styles from other sites. Replies may not. */
  introMode?: boolean
  cornerRadius?: number
  /** Whether to show "展开全部" below a card that is folded. Without it, the parent must offer a way to see the rest. */
  showExpandToggle?: boolean
  /** Shown below the page, beside the toggle. */
  footer?: ReactNode
  onOverflowChanged?: (overflows: boolean) => void
}

const LEAST_HEIGHT = 40

/** Keeps an element in its place on the screen when a long card is folded, also outside of a `TalkList`. */
function keepPlace(element: HTMLElement, change: () => void) {
  const { top } = element.getBoundingClientRect()
  change()
  let scroller = element.parentElement
  while (scroller && !/auto|scroll/.test(getComputedStyle(scroller).overflowY)) scroller = scroller.parentElement
  if (scroller) scroller.scrollTop += element.getBoundingClientRect().top - top
}

/** Shows an author's HTML inside a list. It is as high as its content, but folded if that is too long. */
export function ChatHtmlView(props: ChatHtmlViewProps) {
  const { html, textColor, scriptsAllowed, growing = false, introMode = false } = props
  const { collapsedMaxHeight, cornerRadius = 10, showExpandToggle = true, footer, onOverflowChanged } = props
  const [viewportHeight] = useState(screenHeight)
  const input = { html, textColor, scriptsAllowed, growing, introMode, viewportHeight }
  const [card] = useState(() => createHtmlCard(input, collapsedMaxHeight))
  const { height, expanded, isText, isSuspect } = useHolder(card.state)

  const whole = useRef<HTMLDivElement>(null)
  const place = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => (place.current ? card.attach(place.current) : undefined), [card])
  useLayoutEffect(() => card.update(input, collapsedMaxHeight))

  const overflows = !isText && height > collapsedMaxHeight + 1
  const tellOverflow = useRef(onOverflowChanged)
  tellOverflow.current = onOverflowChanged
  useEffect(() => tellOverflow.current?.(overflows), [overflows])

  const shown = Math.max(LEAST_HEIGHT, expanded ? height : Math.min(height, collapsedMaxHeight))
  const fold = (event: MouseEvent<HTMLElement>) => {
    // a tap on the message itself shows its time, which would move this button
    event.stopPropagation()
    const { currentTarget: button } = event
    // after unfolding, the user continues above the button; after folding, below it
    const kept = expanded ? button : whole.current
    kept?.dispatchEvent(new CustomEvent(CARD_TAP, { bubbles: true }))
    if (isSuspect) return card.openSuspect()
    if (expanded) keepPlace(button, () => flushSync(card.toggleExpanded))
    else card.toggleExpanded()
  }
  const toggle = (overflows || isSuspect) && showExpandToggle && (
    <button type="button" className={styles.toggle} aria-expanded={expanded} onClick={fold}>
      {expanded ? '收起' : '展开全部'}
    </button>
  )
  return (
    <div ref={whole} style={{ color: cssColor(textColor) }} data-testid="chat-html">
      {isText && (
        <p className={styles.words} style={{ maxHeight: collapsedMaxHeight }}>
          {reduceHtmlToText(html)}
        </p>
      )}
      <div className={styles.clip} style={{ height: shown, borderRadius: cornerRadius }} hidden={isText}>
        <div ref={place} className={styles.place} />
      </div>
      {(toggle || footer) && (
        <div className={styles.row} data-footer={footer ? '' : undefined}>
          <span />
          {footer ?? <span />}
          {toggle}
        </div>
      )}
    </div>
  )
}
