import type { ReactNode } from 'react'
import { accentStyle } from '@/ui/accent'
import { assetUrl } from '@/ui/assetUrl'
import { ActionButton } from '@/ui/buttons'
import { Icon, type IconName } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import styles from './lobbyPieces.module.css'

interface LobbyCoverProps {
  /** One of the shipped pictures. */
  picture: string
  height: number
  className?: string
  children: ReactNode
}

/** A game's picture, with words on its dark lower half. */
export const LobbyCover = ({ picture, height, className = '', children }: LobbyCoverProps) => (
  <section className={`${styles.cover} ${className}`} style={{ minHeight: height }}>
    <CachedImageView src={assetUrl(picture) ?? ''} className={styles.picture} eager />
    {children}
  </section>
)

/** Above a part of a lobby; the note stands at the right. */
export const LobbyHeading = ({ title, note, accent }: { title: string; note?: string; accent?: string }) => (
  <h2 className={styles.heading} style={accent ? accentStyle(accent) : undefined}>
    {title}
    <span>{note}</span>
  </h2>
)

/** Cards side by side, up to both edges of the screen. */
export const LobbyStrip = ({ children }: { children: ReactNode }) => <div className={styles.strip}>{children}</div>

const SHOWN_GAMES = 8

interface LatestGamesProps<G> {
  title: string
  accent?: string
  games: readonly G[]
  /** The card of one of them. */
  children: (game: G) => ReactNode
}

/** Those that were played last; nothing before the first one. */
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

/** At the lower edge: goes on with the open game, or begins one. */
export const LobbyStartButton = ({ icon, accent, ...button }: LobbyStartButtonProps) => (
  <ActionButton {...button} className={styles.start} style={accentStyle(accent)}>
    <Icon name={icon} size={21} />
    <span>{button.label}</span>
  </ActionButton>
)
