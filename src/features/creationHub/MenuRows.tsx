/*
 * Draws the rows of a menu, each a button with a coloured badge, a title, a subtitle and a
 * chevron. MenuRow takes its looks as separate props and CreateEntryRow takes them from a
 * CreationEntry; both build an IconBadge and pass it to MenuRowContent, so the two kinds of row
 * share one layout. No state is kept here: taps and presses go to the caller's handlers.
 */
import type { ReactNode } from 'react'
import { Icon, type IconName } from '@/ui/Icon'
import type { CreationEntry } from './entries'
import styles from './MenuRows.module.css'
import type { PressHandlers } from './usePressed'

/** Rows in one rounded card, with lines between them. */
export const MenuGroupCard = ({ children }: { children: ReactNode }) => <div className={styles.group}>{children}</div>

interface IconBadgeProps {
  icon: IconName
  color: string
  /** a colour or a gradient */
  fill: string
}

/**
 * The fill goes into the background shorthand because a gradient counts as an image, which
 * backgroundColor would not accept.
 */
const IconBadge = ({ icon, color, fill }: IconBadgeProps) => (
  <span className={styles.badge} style={{ color, background: fill }}>
    <Icon name={icon} size={20} />
  </span>
)

const MenuRowContent = ({ badge, title, subtitle }: { badge: ReactNode; title: string; subtitle: string }) => (
  <>
    {badge}
    <span className={styles.words}>
      <span className={styles.title}>{title}</span>
      <span className={styles.subtitle}>{subtitle}</span>
    </span>
    <Icon name="chevron_right" size={20} className={styles.chevron} />
  </>
)

interface MenuRowProps extends IconBadgeProps {
  title: string
  subtitle: string
  onTap: () => void
}

export const MenuRow = ({ icon, color, fill, title, subtitle, onTap }: MenuRowProps) => (
  <button type="button" className={styles.row} onClick={onTap}>
    <MenuRowContent badge={<IconBadge icon={icon} color={color} fill={fill} />} title={title} subtitle={subtitle} />
  </button>
)

interface CreateEntryRowProps {
  entry: CreationEntry
  isPressed: boolean
  press: PressHandlers
  onTap: () => void
}

/**
 * While the row isn't pressed, data-pressed is undefined and React leaves the attribute out; a
 * plain false would be written as "false" and still match a [data-pressed] selector. The press
 * handlers are spread last, so one named onClick would replace onTap.
 */
export const CreateEntryRow = ({ entry, isPressed, press, onTap }: CreateEntryRowProps) => (
  <button type="button" className={styles.row} data-pressed={isPressed || undefined} onClick={onTap} {...press}>
    <MenuRowContent
      badge={<IconBadge icon={entry.icon} color="#fff" fill={entry.gradient} />}
      title={entry.title}
      subtitle={entry.description}
    />
  </button>
)
