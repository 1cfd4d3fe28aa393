import { type ReactNode, useEffect, useRef } from 'react'
import { router } from '@/core/router'
import { accentStyle } from '@/ui/accent'
import { IconButton } from '@/ui/buttons'
import { closeKeyboardOnDrag } from './closeKeyboardOnDrag'
import styles from './FormPage.module.css'
import type { FormPart } from './FormSectionList'
import { FormTag } from './FormTag'
import { glideTo } from './glideTo'

interface FormPageProps {
  title: string
  /** two or three words beside the title */
  tag?: string
  /** the accent color of the tag and all form elements on this page */
  accent?: string
  /** buttons at the right of the title */
  actions?: ReactNode
  /** a line between title and form that doesn't scroll away */
  notice?: ReactNode
  /** usually a `FormBottomBar` */
  bottomBar?: ReactNode
  /** a `FormBody` or a `FormSectionList` */
  children: ReactNode
  /** for colors of its own */
  className?: string
  testId?: string
}

export function FormPage(props: FormPageProps) {
  const { title, tag, accent, actions, notice, bottomBar, children, className = '', testId } = props
  return (
    <div className={`${styles.page} ${className}`} style={accentStyle(accent)} data-testid={testId}>
      <header className={styles.bar}>
        <IconButton icon="arrow_back_ios_new" size={20} label="返回" onTap={() => void router.back()} />
        <h1 className={styles.title}>{title}</h1>
        {tag && (
          <span className={styles.tag}>
            <FormTag text={tag} />
          </span>
        )}
        <div className={styles.actions}>{actions}</div>
      </header>
      {notice}
      <main className={styles.content}>{children}</main>
      {bottomBar}
    </div>
  )
}

interface FormBodyProps {
  children: ReactNode
  /** By a heading with this `data-part`. */
  goTo?: FormPart
  testId?: string
}

/** The scrolling column of a form without section tabs. */
export function FormBody({ children, goTo, testId }: FormBodyProps) {
  const body = useRef<HTMLDivElement>(null)
  const visited = useRef<FormPart>(undefined)
  useEffect(() => {
    const box = body.current
    const part = goTo && box?.querySelector(`[data-part="${goTo.part}"]`)
    // a page that comes back from under another runs this again
    if (!box || !part || visited.current === goTo) return
    visited.current = goTo
    const way = part.getBoundingClientRect().top - box.getBoundingClientRect().top
    void glideTo(box, 'scrollTop', box.scrollTop + way - 12, 380)
  }, [goTo])
  return (
    <div ref={body} className={styles.body} data-testid={testId} {...closeKeyboardOnDrag}>
      {children}
    </div>
  )
}

/** Stays at the foot of the page with its main buttons. */
export function FormBottomBar({ note, children }: { note?: ReactNode; children: ReactNode }) {
  return (
    <footer className={styles.bottom}>
      {note}
      <div className={styles.buttons}>{children}</div>
    </footer>
  )
}
