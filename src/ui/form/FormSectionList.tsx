import { type ReactNode, useEffect, useRef, useState } from 'react'
import type { IconName } from '@/ui/Icon'
import { closeKeyboardOnDrag } from './closeKeyboardOnDrag'
import { FormSection } from './FormSection'
import styles from './FormSectionList.module.css'
import { glideTo } from './glideTo'
import { sectionInView } from './sectionInView'

/**
 * The part of a form to scroll to, because something is missing or wrong there. Pass a new object to scroll there
 * again.
 */
export interface FormPart {
  readonly part: string
}

export interface EditorSection {
  /** the short name in its tab */
  tabLabel: string
  title: string
  icon: IconName
  description?: string
  /** at the right of the heading, such as a count of entries */
  trailing?: ReactNode
  content: ReactNode
  required?: boolean
}

interface FormSectionListProps {
  sections: readonly EditorSection[]
  /** above the tabs; it scrolls away */
  header?: ReactNode
  /** Its `part` is a section's `tabLabel`. */
  goTo?: FormPart
  testId?: string
}

const STRIP_HEIGHT = 52

/** A long form in numbered sections, with tabs that lead to them and follow the scrolling. */
export function FormSectionList({ sections, header, goTo, testId }: FormSectionListProps) {
  const [chosen, setChosen] = useState(0)
  const list = useRef<HTMLDivElement>(null)
  const strip = useRef<HTMLElement>(null)
  const cards = useRef<(HTMLElement | null)[]>([])
  const jumps = useRef(0)
  const selected = chosen < sections.length ? chosen : 0

  const select = (index: number) => {
    setChosen(index)
    if (strip.current) void glideTo(strip.current, 'scrollLeft', index * 76 - 60, 250)
  }

  const topOf = (card: HTMLElement) =>
    card.getBoundingClientRect().top - (list.current?.getBoundingClientRect().top ?? 0)

  const jumpToSection = async (index: number) => {
    const card = cards.current[index]
    if (!card || !list.current) return
    select(index)
    jumps.current++
    await glideTo(list.current, 'scrollTop', list.current.scrollTop + topOf(card) - STRIP_HEIGHT - 8, 380)
    jumps.current--
  }

  const visited = useRef<FormPart>(undefined)
  // biome-ignore lint/correctness/useExhaustiveDependencies: only a new `goTo` scrolls the form
  useEffect(() => {
    // effects run again when a covered page is shown again
    if (visited.current === goTo) return
    visited.current = goTo
    if (goTo) void jumpToSection(sections.findIndex(({ tabLabel }) => tabLabel === goTo.part))
  }, [goTo])

  const followScroll = () => {
    const view = list.current
    if (!view || jumps.current > 0) return
    const tops = sections.map((_, index) => {
      const card = cards.current[index]
      return card ? topOf(card) : Number.POSITIVE_INFINITY
    })
    const { scrollTop, scrollHeight, clientHeight } = view
    const current = sectionInView({ tops, line: STRIP_HEIGHT + 80, scrollTop, scrollHeight, clientHeight })
    if (current !== selected) select(current)
  }

  return (
    <div ref={list} className={styles.list} data-testid={testId} onScroll={followScroll} {...closeKeyboardOnDrag}>
      {header && <div className={styles.header}>{header}</div>}
      <nav ref={strip} className={styles.strip}>
        {sections.map((section, index) => (
          <button
            key={section.tabLabel}
            type="button"
            className={styles.tab}
            aria-current={index === selected ? 'true' : undefined}
            data-testid={`creator-nav-${index}`}
            onClick={() => void jumpToSection(index)}
          >
            {index + 1} {section.tabLabel}
          </button>
        ))}
      </nav>
      <div className={styles.cards}>
        {sections.map((section, index) => (
          <FormSection
            key={section.tabLabel}
            ref={(card) => {
              cards.current[index] = card
            }}
            number={index + 1}
            title={section.title}
            icon={section.icon}
            description={section.description}
            trailing={section.trailing}
            required={section.required}
          >
            {section.content}
          </FormSection>
        ))}
      </div>
    </div>
  )
}
