import { Icon } from '@/ui/Icon'
import { showAppDialog } from '@/ui/sheets'
import styles from './ClearHistoryDialog.module.css'

/** Returns true if the user confirms. */
export const askToClearHistory = () =>
  showAppDialog<boolean>(({ close }) => (
    <section className={styles.dialog} data-testid="clear-history-dialog">
      <span className={styles.emblem}>
        <Icon name="delete_outline" size={24} />
      </span>
      <h2 className={styles.title}>清空搜索历史</h2>
      <p className={styles.message}>确定要清空所有搜索记录吗？</p>
      <footer className={styles.actions}>
        <button type="button" onClick={() => close(false)}>
          取消
        </button>
        <button type="button" className={styles.clear} onClick={() => close(true)}>
          清空
        </button>
      </footer>
    </section>
  ))
