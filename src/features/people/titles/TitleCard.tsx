/*
 * Draws one title as a list item with its picture, rank, texts and a button to wear it. Colour,
 * rank and label are worked out from the title on each render and nothing is kept here, so a tap
 * goes out through a callback and its result comes back as new props. A title that was not
 * obtained gets a lock over its picture.
 */
import type { CSSProperties } from 'react'
import type { UserTitle } from '@/shared/titles/userTitle'
import { assetUrl } from '@/ui/assetUrl'
import { ActionButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import styles from './TitleCard.module.css'
import { isVeteranTitle, type TitleAward, titleButtonLabel, titleSourceText } from './titleAward'

/**
 * The veteran check comes first, so that title is gold whatever its rank. Ranks other than 1 and
 * 2, 0 included, share the last tone.
 */
function titleAccent(title: Pick<UserTitle, 'code' | 'rank'>): string {
  if (isVeteranTitle(title)) return '#d4a24c'
  if (title.rank === 1) return '#8ed5ff'
  return title.rank === 2 ? '#6faedb' : '#6d93b4'
}

/**
 * Here the rank goes before the veteran check, the other way round than in titleAccent: rank 3
 * gives `TOP 3` for a veteran title too. With a rank below 1 other titles give undefined, and the
 * card leaves the rank out.
 */
const rankText = (title: Pick<UserTitle, 'code' | 'rank'>) =>
  title.rank >= 1 ? `TOP ${title.rank}` : isVeteranTitle(title) ? '永久' : undefined

interface TitleCardProps {
  title: TitleAward
  /** the title is being put on */
  busy: boolean
  /**
   * Reached only for an active title that isn't equipped; otherwise the button has no handler.
   */
  onWear: () => void
}

export function TitleCard({ title, busy, onWear }: TitleCardProps) {
  const { name, description, image, obtained, active, equipped, acquiredCount } = title
  const rank = rankText(title)
  const label = titleButtonLabel(title)
  const placeholder = <Icon name="workspace_premium" size={34} />
  return (
    <li
      className={styles.card}
      style={{ '--tone': titleAccent(title) } as CSSProperties}
      data-active={active ? '' : undefined}
      data-locked={obtained ? undefined : ''}
    >
      <span className={styles.picture}>
        <CachedImageView src={assetUrl(image) ?? ''} width={94} height={94} errorView={placeholder} />
        {!obtained && (
          <span className={styles.lock}>
            <Icon name="lock" size={24} />
          </span>
        )}
      </span>
      <div className={styles.words}>
        <p className={styles.title}>
          <strong>{name}</strong>
          {rank && <span className={styles.rank}>{rank}</span>}
        </p>
        <p className={styles.description}>{description}</p>
        <p className={styles.source}>
          <Icon name={active ? 'schedule' : 'history'} size={13} />
          <span>
            {titleSourceText(title)} {acquiredCount > 0 && <span>· 获得 {acquiredCount} 次</span>}
          </span>
        </p>
        <ActionButton
          label={label}
          className={styles.wear}
          spinnerSize={14}
          busy={busy}
          onTap={active && !equipped ? onWear : undefined}
        >
          <span>{label}</span>
        </ActionButton>
      </div>
    </li>
  )
}
