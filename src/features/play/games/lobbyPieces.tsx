import type { ReactNode } from 'react'
import { accentStyle } from '@/ui/accent'
import { assetUrl } from '@/ui/assetUrl'
import { ActionButton } from '@/ui/buttons'
import { Icon, type IconName } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import styles from './lobbyPieces.module.css'

interface LobbyCoverProps {
  /** The path of one of the app's pictures. */
  picture: string
  height: number
  className?: string
  children: ReactNode
}

/** A game's picture. Its lower half is dark and contains the text. */
export const LobbyCover = ({ picture, height, className = '', children }: LobbyCoverProps) => (
  <section className={`${styles.cover} ${className}`} style={{ minHeight: height }}>
    <CachedImageView src={assetUrl(picture) ?? ''} className={styles.picture} eager />
    {children}
  </section>
)

/** The note is at the right. */
export const LobbyHeading = ({ title, note, accent }: { title: string; note?: string; accent?: string }) => (
  <h2 className={styles.heading} style={accent ? accentStyle(accent) : undefined}>
    {title}
    <span>{note}</span>
  </h2>
)

/** A row of cards that scrolls across the whole width of the screen. */
export const LobbyStrip = ({ children }: { children: ReactNode }) => <div className={styles.strip}>{children}</div>

const SHOWN_GAMES = 8

interface LatestGamesProps<G> {
  title: string
  accent?: string
  games: readonly G[]
  /** Returns the card of a game. */
  children: (game: G) => ReactNode
}

/** The games that were played last. Hidden if there are none. */
export function LatestGames<G>({ title, accent, games, children }: LatestGamesProps<G>) {
  const shown = games.slice(0, SHOWN_GAMES)
  if (shown.length === 0) return null
  return (
    <section>
      <LobbyHeading accent={accent} title={title} note={`${shown.length} 局`} />
      <LobbyStrip>{shown.map(children)}</LobbyStrip>
    </section>
  )
}

interface LobbyStartButtonProps {
  icon: IconName
  label: string
  accent: string
  busy: boolean
  testId: string
  onTap: () => void
}

/** Continues the open game or starts a new one. */
export const LobbyStartButton = ({ icon, accent, ...button }: LobbyStartButtonProps) => (
  <ActionButton {...button} className={styles.start} style={accentStyle(accent)}>
    <Icon name={icon} size={21} />
    <span>{button.label}</span>
  </ActionButton>
)
