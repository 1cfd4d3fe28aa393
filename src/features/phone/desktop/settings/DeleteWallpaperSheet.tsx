/*
 * Asks the user whether to delete the custom wallpaper and resolves to the answer. It deletes
 * nothing itself, so the caller has to act on the result.
 */
import { showAppSheet } from '@/ui/sheets'
import styles from './DeleteWallpaperSheet.module.css'
import palette from './settingsPalette.module.css'

/** Looks like the action sheets of phones, where the button to cancel is separate. */
export async function confirmPictureDeletion(): Promise<boolean> {
  const answer = await showAppSheet<boolean>(
    ({ close }) => (
      <div className={`${palette.palette} ${styles.sheet}`}>
        <section className={styles.card}>
          <h2>删除这张自定义壁纸？</h2>
          <p>图片会从本机永久删除；如果正在使用，将自动切换为流光壁纸。</p>
          <button type="button" className={styles.delete} onClick={() => close(true)}>
            确认删除
          </button>
        </section>
        <section className={styles.card}>
          <button type="button" className={styles.keep} onClick={() => close(false)}>
            保留
          </button>
        </section>
      </div>
    ),
    { careful: true },
  )
  // Only the button to delete gives true. A sheet that ends without an answer counts as a no.
  return answer === true
}
