/*
 * Draws a placeholder for a post and five comments, with no data of its own. The face sizes, 48
 * and 38 pixels, match the avatars of the loaded card and comments.
 */
import styles from './PostSkeleton.module.css'

const Author = ({ size }: { size: number }) => (
  <div className={styles.author}>
    <i className={styles.face} style={{ width: size, height: size }} />
    <span>
      <i style={{ width: 100, height: 14 }} />
      <i style={{ width: 60, height: 10 }} />
    </span>
  </div>
)

export const PostSkeleton = () => (
  <div className={styles.skeleton} role="progressbar" aria-label="加载中">
    <Author size={48} />
    <i />
    <i />
    <i />
    <i />
    <i className={styles.picture} />
    <hr />
    {[0, 1, 2, 3, 4].map((comment) => (
      <div key={comment} className={styles.comment}>
        <Author size={38} />
        <i />
        <i />
      </div>
    ))}
  </div>
)
