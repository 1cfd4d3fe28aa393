import { Icon, type IconName } from './Icon'
import styles from './NavigationBar.module.css'

export interface NavigationItem<V extends string | number> {
  value: V
  label: string
  icon: IconName
  /** the icon while it is selected */
  selectedIcon?: IconName
  /** the number of unread items; nothing is shown for 0 */
  count?: number
}

interface NavigationBarProps<V extends string | number> {
  items: readonly NavigationItem<V>[]
  value: V
  onChange: (value: V) => void
}

/** The bar at the bottom that switches between an app's main pages. */
export function NavigationBar<V extends string | number>({ items, value, onChange }: NavigationBarProps<V>) {
  return (
    <nav className={styles.bar}>
      {items.map((item) => (
        <button
          key={item.value}
          type="button"
          className={styles.item}
          aria-current={item.value === value ? 'page' : undefined}
          onClick={() => onChange(item.value)}
        >
          <span className={styles.icon}>
            <Icon name={(item.value === value && item.selectedIcon) || item.icon} size={23} />
            {item.count ? <small className={styles.count}>{item.count > 99 ? '99+' : item.count}</small> : null}
          </span>
          {item.label}
        </button>
      ))}
    </nav>
  )
}
