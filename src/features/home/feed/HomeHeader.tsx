/*
 * Shows the title and the buttons above the feed. Loading a new batch is left to the parent, while
 * the other two buttons open their pages through the router.
 */
import type { ReactNode } from 'react'
import { router } from '@/core/router'
import '@/ui/fonts/brandFont.css'
import { Icon, type IconName } from '@/ui/Icon'
import { Spinner } from '@/ui/Spinner'
import styles from './HomeHeader.module.css'

interface FrostedButtonProps {
  label: string
  icon: IconName
  onTap: () => void
  /** text beside the icon, which makes the button a pill */
  children?: ReactNode
}

/**
 * The label is the accessible name and the tooltip, even with text beside the icon. An empty
 * string still creates the data-pill attribute, whereas undefined leaves it out.
 */
const FrostedButton = ({ label, icon, onTap, children }: FrostedButtonProps) => (
  <button
    type="button"
    className={styles.frosted}
    data-pill={children ? '' : undefined}
    aria-label={label}
    title={label}
    onClick={onTap}
  >
    <Icon name={icon} size={children ? 18 : 20} />
    {children}
  </button>
)

interface HomeHeaderProps {
  /**
   * Shows the spinner, but doesn't disable the button for a new batch.
   */
  isLoading: boolean
  onNewBatch: () => void
}

/** Covers the upper edge of the cards. */
export const HomeHeader = ({ isLoading, onNewBatch }: HomeHeaderProps) => (
  <header className={styles.header}>
    <h1 className={styles.title}>澜汀</h1>
    {isLoading && <Spinner size={16} />}
    <FrostedButton label="换一批" icon="refresh" onTap={onNewBatch} />
    <FrostedButton label="创作中心" icon="draw_outlined" onTap={() => void router.push('/creatorCenter')}>
      创作
    </FrostedButton>
    <FrostedButton label="搜索" icon="search" onTap={() => void router.push('/searchPage')} />
  </header>
)
