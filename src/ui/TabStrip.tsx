import { type KeyboardEvent, useLayoutEffect, useRef } from 'react'
import { Icon, type IconName } from './Icon'
import { centreSideways } from './scroll/centreSideways'
import styles from './TabStrip.module.css'

export interface TabStripProps<V extends string | number> {
  tabs: readonly { value: V; label: string; icon?: IconName; testId?: string }[]
  value: V
  onChange: (value: V) => void
  /** `fill` shares the width among the tabs, `scroll` lets many of them run on sideways */
  layout?: 'fill' | 'scroll'
  /** underlined, or filled in a frame of their own */
  look?: 'line' | 'pill'
  /** what the tabs switch, for screen readers */
  label?: string
}

/** Tabs above a list. The chosen one is kept in sight, and has the accent of its place. */
export function TabStrip<V extends string | number>(props: TabStripProps<V>) {
  const { tabs, value, onChange, layout = 'fill', look = 'line', label } = props
  const strip = useRef<HTMLDivElement>(null)

  useLayoutEffect(() => {
    centreSideways(strip.current, strip.current?.querySelector(`[data-tab="${CSS.escape(String(value))}"]`))
  }, [value])

  const onKeyDown = (event: KeyboardEvent<HTMLElement>) => {
    const step = { ArrowLeft: -1, ArrowRight: 1 }[event.key]
    const next = step && tabs[tabs.findIndex((tab) => tab.value === value) + step]
    if (!next) return
    onChange(next.value)
    strip.current?.querySelector<HTMLElement>(`[data-tab="${CSS.escape(String(next.value))}"]`)?.focus()
  }
  return (
    <div ref={strip} role="tablist" aria-label={label} className={styles[look]} data-layout={layout}>
      {tabs.map((tab) => (
        <button
          key={tab.value}
          type="button"
          role="tab"
          className={styles.tab}
          aria-selected={tab.value === value}
          tabIndex={tab.value === value ? 0 : -1}
          data-tab={tab.value}
          data-testid={tab.testId}
          onClick={() => onChange(tab.value)}
          onKeyDown={onKeyDown}
        >
          {tab.icon && <Icon name={tab.icon} size={18} />}
          {tab.label}
        </button>
      ))}
    </div>
  )
}
