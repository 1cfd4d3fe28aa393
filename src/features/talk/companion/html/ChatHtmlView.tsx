import { type MouseEvent, type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { useHolder } from '@/core/holders'
import { type ArgbColor, cssColor } from '@/ui/form/color'
import { reduceHtmlToText } from '@/ui/text/stripHtmlMarkup'
import styles from './ChatHtmlView.module.css'
import { CARD_TAP, createHtmlCard } from './htmlCard'
import { screenHeight } from './screenHeight'

export interface ChatHtmlViewProps {
  /** As the author wrote it. It may grow: the page then follows without loading anew. */
  html: string
  textColor: ArgbColor
  /** The agent's `allow_script`: its scripts were reviewed. */
  scriptsAllowed: boolean
  /** Its reply is still being written: scripts wait until it is complete. */
  growing?: boolean
  /** More is folded away. */
  collapsedMaxHeight: number
  /** An introduction rather than a reply: it may load pictures and styles from everywhere. */
  introMode?: boolean
  cornerRadius?: number
  /** Offers "展开全部" when there is more; otherwise whoever shows the view has a way of their own. */
  showExpandToggle?: boolean
  /** Under the page, in one row with the toggle. */
  footer?: ReactNode
  onOverflowChanged?: (overflows: boolean) => void
}

const LEAST_HEIGHT = 40

/** Whoever folds a long card stays at its end, also where no `TalkList` keeps what they tapped in its place. */
function keepPlace(element: HTMLElement, change: () => void) {
  const { top } = element.getBoundingClientRect()
  change()
  let scroller = element.parentElement
  while (scroller && !/auto|scroll/.test(getComputedStyle(scroller).overflowY)) scroller = scroller.parentElement
  if (scroller) scroller.scrollTop += element.getBoundingClientRect().top - top
}

/** Somebody's HTML as a part of a list: as high as its page, folded when that is long. */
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
    // whoever unfolds reads on above the button, whoever folds goes on below it
    const kept = expanded ? button : whole.current
    kept?.dispatchEvent(new CustomEvent(CARD_TAP, { bubbles: true }))
    if (isSuspect) return card.openSuspect()
    if (expanded) keepPlace(button, () => flushSync(card.toggleExpanded))
    else card.toggleExpanded()
  }
  const toggle = (overflows || isSuspect) && showExpandToggle && (
    <button type="button" className={styles.toggle} onClick={fold}>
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
