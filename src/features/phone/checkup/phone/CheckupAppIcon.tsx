/*
 * Draws one app as a gradient with a glyph on it. The name is looked up in a fixed table, and a
 * name that isn't there gets a grey look, so any string yields an icon. A locked app keeps its
 * colors but loses its shadow and carries a data attribute for the style sheet.
 */
import { Icon, type IconName } from '@/ui/Icon'
import styles from './CheckupAppIcon.module.css'

interface AppLook {
  /** The gradient from the upper left to the lower right corner. */
  readonly colors: readonly [string, string]
  /**
   * The extra word stands for the SVG drawn below. It isn't an IconName, so it has to be compared
   * first, and only the remaining glyphs may go to Icon.
   */
  readonly glyph: IconName | 'notes of music'
}

/**
 * A Map finds only these entries, while a plain object would also answer to inherited names such
 * as "constructor". The match is exact, so "Mail" gets the fallback.
 */
const LOOKS = new Map<string, AppLook>(
  Object.entries({
    location: { colors: ['#4a9dff', '#2b6fd4'], glyph: 'location_on' },
    messages: { colors: ['#44d07b', '#20a45a'], glyph: 'sms' },
    calls: { colors: ['#5ed07a', '#2e9e52'], glyph: 'call' },
    activity: { colors: ['#9b7bff', '#6a4bd8'], glyph: 'watch_later' },
    payments: { colors: ['#ffb04a', '#e07c1f'], glyph: 'credit_card' },
    orders: { colors: ['#ff8a6b', '#d9502f'], glyph: 'shopping_bag' },
    photos: { colors: ['#5ed3e8', '#2a93b8'], glyph: 'image' },
    browser: { colors: ['#6fa8ff', '#3560c9'], glyph: 'language' },
    mail: { colors: ['#8a90a4', '#5c6274'], glyph: 'mail' },
    bank: { colors: ['#8e93a8', '#61667a'], glyph: 'account_balance' },
    camera: { colors: ['#7a8194', '#505668'], glyph: 'photo_camera' },
    notes: { colors: ['#e8c860', '#c29a20'], glyph: 'description' },
    music: { colors: ['#f07595', '#c63a62'], glyph: 'notes of music' },
    settings: { colors: ['#9aa0b0', '#676d7e'], glyph: 'radio_button_unchecked' },
  }),
)
const PLAIN: AppLook = { colors: ['#8e93a8', '#6c7185'], glyph: 'stop' }

const MusicNotes = () => (
  <svg viewBox="0 0 24 24" aria-hidden="true">
    <path d="M9 17V6.5l9-2V15" fill="none" stroke="currentColor" strokeWidth="2" strokeLinejoin="round" />
    <path d="M9 8.5l9-2v-2l-9 2z" fill="currentColor" />
    <circle cx="6.8" cy="17.2" r="2.8" fill="currentColor" />
    <circle cx="15.8" cy="15.2" r="2.8" fill="currentColor" />
  </svg>
)

/** The icon of an app on the agent's phone. It fills the width of its container. */
export function CheckupAppIcon({ name, isLocked }: { name: string; isLocked: boolean }) {
  const { colors, glyph } = LOOKS.get(name) ?? PLAIN
  // The second color also tints the shadow.
  const [from, to] = colors
  return (
    <span
      className={styles.icon}
      data-locked={isLocked || undefined}
      style={{
        background: `linear-gradient(135deg, ${from}, ${to})`,
        boxShadow: isLocked ? undefined : `0 3px 8px color-mix(in srgb, ${to} 45%, transparent)`,
      }}
    >
      {glyph === 'notes of music' ? <MusicNotes /> : <Icon name={glyph} />}
    </span>
  )
}
