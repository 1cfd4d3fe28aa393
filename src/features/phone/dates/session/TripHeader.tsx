/*
 * Draws the top bar of a date: the place, the current stage and weather, and the buttons that
 * apply. It holds no state and works without a date, showing a general title and stage until one
 * arrives. The caller hides the shop by passing no onShop, while the actions button depends on the
 * date's status.
 */
import type { CSSProperties } from 'react'
import { HeaderIconButton } from '../look/pieces'
import { weatherText } from '../records/home'
import { type DateExperience, type DateSession, isTerminalDate, stageLabel } from '../records/session'
import styles from './TripHeader.module.css'

interface TripHeaderProps {
  date: DateSession | undefined
  scene: DateExperience | undefined
  onBack: () => void
  onShop: (() => void) | undefined
  onActions: () => void
}

export function TripHeader({ date, scene, onBack, onShop, onActions }: TripHeaderProps) {
  // The weather is undefined until the scene has loaded. Both texts form the key of the paragraph
  // below, so React replaces it when either changes.
  const [stage, weather] = [stageLabel(date?.phase), scene && weatherText(scene.weather)]
  return (
    <header className={styles.bar}>
      <HeaderIconButton icon="arrow_back" label="返回赴约地图" onTap={onBack} />
      <div className={styles.title}>
        <h1>{date?.locationName ?? '赴约'}</h1>
        <p key={`${stage} ${weather}`}>
          <span>{stage}</span>
          {weather && <span>{weather}</span>}
        </p>
      </div>
      {date?.isCharged && <AtmosphereMeter score={date.moodScore} />}
      {onShop && <HeaderIconButton icon="storefront" label="场景商店" onTap={onShop} />}
      {date && !isTerminalDate(date) && <HeaderIconButton icon="more_horiz" label="行程操作" onTap={onActions} />}
    </header>
  )
}

/**
 * Clamping comes first, so 120 shows as 100 and -5 as 0. The colour is mint from 70, gold from 45
 * to below 70, and the accent below that.
 */
function AtmosphereMeter({ score }: { score: number }) {
  const shown = Math.min(100, Math.max(0, score))
  const color = shown >= 70 ? 'var(--mint)' : shown >= 45 ? 'var(--gold)' : 'var(--accent)'
  return (
    <span
      className={styles.mood}
      title={`当前氛围 ${shown}`}
      style={{ '--score': `${shown}%`, '--tone': color } as CSSProperties}
    >
      氛围
      <i />
    </span>
  )
}
