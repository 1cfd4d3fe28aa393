import styles from './NoticeSkeletonList.module.css'

/** `tall`: as if it had a picture. */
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

/** Stands in place of the notices until the first of them arrive. */
export const NoticeSkeletonList = () => (
  <ul className={styles.list} role="progressbar" aria-label="加载中">
    {Array.from({ length: 6 }, (_, place) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: they are all there is
      <NoticeSkeletonCard key={place} tall={place % 3 === 0} />
    ))}
  </ul>
)
