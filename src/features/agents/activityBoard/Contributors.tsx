/*
 * Draws the people of the ranking, the first three on a podium and the others as rows. Both forms
 * share the framed avatar and the same tap, which opens the person's page. The podium numbers its
 * places by position in the list, while a row prints the rank that its entry carries.
 */
import { router } from '@/core/router'
import { haptic } from '@/platform/phone'
import { FramedAvatar } from '@/shared/avatars/FramedAvatar'
import { TitleBadge } from '@/shared/titles/TitleBadge'
import { Tappable } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { groupThousands } from '@/ui/text/groupThousands'
import type { ActivityEntry } from './activityBoard'
import styles from './Contributors.module.css'

/** Returns undefined for deleted accounts. */
const openerOf = ({ userId }: ActivityEntry) =>
  userId
    ? () => {
        // Runs only on a tap; `openerOf` itself is called during drawing and must do nothing but
        // build this function.
        haptic('selection')
        void router.push('/authorPage', userId)
      }
    : undefined

const Picture = ({ entry, size }: { entry: ActivityEntry; size: number }) => (
  <FramedAvatar src={entry.avatarUrl} size={size} frameId={entry.frameId} frameUrl={entry.frameUrl} />
)

/** The first place is in the middle and highest. Places without a person stay empty. */
export const BoardPodium = ({ entries }: { entries: readonly ActivityEntry[] }) => (
  <section className={styles.podium} aria-label="前三名">
    {[1, 0, 2].map((index) => {
      // The order 1, 0, 2 draws second, first and third place from left to right. With two
      // entries, index 2 gives undefined, but its column is still drawn, so the winner stays in
      // the middle.
      const entry = entries[index]
      return (
        <div key={index} className={styles.place} data-place={index + 1}>
          {entry && <PodiumPlace entry={entry} place={index + 1} />}
        </div>
      )
    })}
  </section>
)

/**
 * Only place 1 gets the trophy and the larger sizes, an avatar of 82 instead of 68.
 */
const PodiumPlace = ({ entry, place }: { entry: ActivityEntry; place: number }) => (
  <Tappable className={styles.step} onTap={openerOf(entry)} testId={`podium-${place}`}>
    <Icon name={place === 1 ? 'emoji_events' : 'military_tech'} size={place === 1 ? 30 : 22} className={styles.medal} />
    <Picture entry={entry} size={place === 1 ? 82 : 68} />
    <span className={styles.podiumName}>{entry.name}</span>
    {entry.title && <TitleBadge title={entry.title} compact />}
    <b className={styles.podiumValue}>{groupThousands(entry.activity)}</b>
    <span className={styles.block}>{place}</span>
  </Tappable>
)

/**
 * Ranks are padded to two digits: 4 becomes 04, while 100 stays as it is.
 */
export const ContributorRow = ({ entry }: { entry: ActivityEntry }) => (
  <Tappable className={styles.row} onTap={openerOf(entry)}>
    <b className={styles.rank}>{String(entry.rank).padStart(2, '0')}</b>
    <Picture entry={entry} size={48} />
    <span className={styles.who}>
      <span className={styles.name}>{entry.name}</span>
      {entry.title && <TitleBadge title={entry.title} compact />}
    </span>
    <span className={styles.value}>
      <Icon name="bolt" size={16} />
      {groupThousands(entry.activity)}
    </span>
  </Tappable>
)
