/*
 * Shows an agent's introduction as plain text inside a button that expands and collapses it. The
 * markup is stripped first, and the overflow of that text decides whether there is anything to
 * expand.
 */
import { useRef, useState } from 'react'
import { haptic } from '@/platform/phone'
import type { AgentDetail } from '@/shared/agents'
import { stripHtmlMarkup } from '@/ui/text/stripHtmlMarkup'
import { useOverflow } from '@/ui/text/useOverflow'
import styles from './AgentWordSections.module.css'

/** The agent's introduction. A long one is collapsed at first. */
export function AboutSection({ detail }: { detail: AgentDetail }) {
  const words = useRef<HTMLSpanElement>(null)
  const [isOpen, setOpen] = useState(false)
  const introduction = stripHtmlMarkup(detail.introduction)
  // A text that fits leaves the button disabled and without its toggle label, so a tap does
  // nothing. `aria-expanded` follows `isOpen` in both cases.
  const isLong = useOverflow(words, introduction, isOpen)
  const toggle = () => {
    haptic('selection')
    setOpen(!isOpen)
  }
  return (
    <button type="button" className={styles.box} aria-expanded={isOpen} disabled={!isLong} onClick={toggle}>
      <span ref={words} className={styles.introduction}>
        {introduction}
      </span>
      {isLong && <span className={styles.toggle}>{isOpen ? '收起 ↑' : '展开全部 ↓'}</span>}
    </button>
  )
}
