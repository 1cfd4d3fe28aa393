import { useState } from 'react'
import { haptic } from '@/platform/phone'
import type { AgentDetail } from '@/shared/agents'
import { stripHtmlMarkup } from '@/ui/text/stripHtmlMarkup'
import styles from './AgentWordSections.module.css'

/** The introduction, folded until somebody wants to read on. */
export function AboutSection({ detail }: { detail: AgentDetail }) {
  const [isOpen, setOpen] = useState(false)
  const toggle = () => {
    haptic('selection')
    setOpen(!isOpen)
  }
  return (
    <button type="button" className={styles.box} aria-expanded={isOpen} onClick={toggle}>
      <span className={styles.introduction}>{stripHtmlMarkup(detail.introduction)}</span>
      <span className={styles.toggle}>{isOpen ? '收起 ↑' : '展开全部 ↓'}</span>
    </button>
  )
}
