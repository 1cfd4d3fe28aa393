import { type KeyboardEvent, useLayoutEffect, useRef } from 'react'
import { Icon, type IconName } from './Icon'
import { centreSideways } from './scroll/centreSideways'
import styles from './TabStrip.module.css'

export interface TabStripProps<V extends string | number> {
  tabs: readonly { value: V; label: string; icon?: IconName; testId?: string }[]
  value: V
  onChange: (value: V) => void
  /** `fill`: the tabs share the width; `scroll`: they can be scrolled sideways */
  layout?: 'fill' | 'scroll'
  /** `line`: underlined; `pill`: filled, inside a frame */
  look?: 'line' | 'pill'
  /** what the tabs are for, read by screen readers */
  label?: string
}

/** Tabs above a list. The selected one is scrolled into view and has the surrounding accent color. */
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
