/*
 * Draws a fixed list of six placeholder cards for the time in which notices are loading. The list
 * has the role and label of a progress bar, because the cards themselves contain no text.
 */
import styles from './NoticeSkeletonList.module.css'

/** `tall` leaves room for a picture. */
const NoticeSkeletonCard = ({ tall }: { tall: boolean }) => (
  <li className={styles.card}>
    <div className={styles.head}>
      <span className={styles.icon} />
      <span className={styles.title} />
      <span className={styles.time} />
    </div>
    <span className={styles.line} />
    <span className={styles.shortLine} />
    {tall && <span className={styles.picture} />}
  </li>
)

/**
 * `place % 3 === 0` makes the cards at places 0 and 3 tall.
 */
export const NoticeSkeletonList = () => (
  <ul className={styles.list} role="progressbar" aria-label="加载中">
    {Array.from({ length: 6 }, (_, place) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: placeholders never move
      <NoticeSkeletonCard key={place} tall={place % 3 === 0} />
    ))}
  </ul>
)
