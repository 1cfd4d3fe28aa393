/*
 * Shows the title of the current tab between the back and settings buttons, with a shortcut to the
 * active date and the weather when these are known. It holds no state, and taps go to the page's
 * callbacks.
 */
import { Tappable } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { DateAvatar, HeaderIconButton } from '../look/pieces'
import { weatherIconFor } from '../places'
import type { DateSessionSummary, DateWeather } from '../records/home'
import styles from './DateHomeHeader.module.css'
import type { DatesTab } from './datesHome'

/**
 * Typed as a record over `DatesTab`, so a new tab doesn't compile until it has a title here.
 */
const TITLES: Record<DatesTab, [title: string, subtitle: string]> = {
  map: ['赴约', '今晚，去城市里走走'],
  trips: ['行程', '所有约定都留在这里'],
  memories: ['回忆', '一起走过的地方'],
}

interface DateHomeHeaderProps {
  tab: DatesTab
  /**
   * Undefined while the home data is loading or when there is no active date, and then the
   * shortcut is left out.
   */
  active: DateSessionSummary | undefined
  weather: DateWeather | undefined
  onBack: () => void
  onContinue: (id: string) => void
  onSettings: () => void
}

export function DateHomeHeader({ tab, active, weather, ...actions }: DateHomeHeaderProps) {
  // The title block is keyed by the tab, so React mounts a new element on each change of tab
  // instead of only replacing the text.
  const [title, subtitle] = TITLES[tab]
  return (
    <header className={styles.bar}>
      <HeaderIconButton icon="arrow_back" label="返回微聊手机" onTap={actions.onBack} />
      <div key={tab} className={styles.title}>
        <h1>{title}</h1>
        <p>{subtitle}</p>
      </div>
      {active && (
        <Tappable className={styles.pill} label="继续当前行程" onTap={() => actions.onContinue(active.id)}>
          <DateAvatar src={active.agentAvatarUrl} size={24} />
          <Icon name="directions_walk" size={16} />
        </Tappable>
      )}
      {weather && (
        <span className={styles.weather} title={`${weather.name} · ${weather.description}`}>
          <Icon name={weatherIconFor(weather.iconKey)} size={16} label={weather.name} />
          {weather.temperature}°
        </span>
      )}
      <HeaderIconButton icon="tune" label="赴约设置" onTap={actions.onSettings} />
    </header>
  )
}
