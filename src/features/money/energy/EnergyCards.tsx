/*
 * Draws the upper part of the energy page: a large card with the counted-up energy, and a row with
 * the coins and today's check-in. These components hold no state of their own and show what they
 * are given.
 */
import type { CSSProperties } from 'react'
import { Icon, type IconName } from '@/ui/Icon'
import { figureSize } from '@/ui/text/groupThousands'
import { CountingNumber } from './CountingNumber'
import styles from './EnergyCards.module.css'

export const EnergyHeroCard = ({ energy }: { energy: number }) => (
  <section className={styles.hero}>
    <span className={styles.emblem}>
      <Icon name="bolt" size={38} />
    </span>
    <p>当前能量</p>
    <CountingNumber value={energy} className={styles.energy} />
    <i className={styles.line} />
  </section>
)

interface StatTileProps {
  icon: IconName
  color: string
  label: string
  value: string
}

/**
 * The font size is worked out from the text, so longer values can be set smaller. `--tone` hands
 * the colour to the style sheet.
 */
const StatTile = ({ icon, color, label, value }: StatTileProps) => (
  <div className={styles.tile} style={{ '--tone': color } as CSSProperties}>
    <Icon name={icon} size={24} />
    <span>
      <small>{label}</small>
      <strong style={{ fontSize: figureSize(value, 17, 74) }}>{value}</strong>
    </span>
  </div>
)

/**
 * The check-in tile changes its icon, colour and text together, so the state isn't told by colour
 * alone.
 */
export const AssetStatsRow = ({ coins, hasCheckedIn }: { coins: number; hasCheckedIn: boolean }) => (
  <div className={styles.stats}>
    <StatTile icon="paid" color="var(--coin)" label="铜币" value={String(coins)} />
    {hasCheckedIn ? (
      <StatTile icon="check_circle" color="var(--mint)" label="今日签到" value="已完成" />
    ) : (
      <StatTile icon="calendar_today" color="var(--text-dim)" label="今日签到" value="未签到" />
    )}
  </div>
)
