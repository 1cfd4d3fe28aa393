/*
 * Provides the two bars of selection mode: `SelectionBar` at the top with the number of chosen
 * messages, and `ShareBar` at the bottom. Neither decides when it is visible; `ChatView` and
 * `ChatBody` show them while any message is selected. Both cancel by calling
 * `chat.selection.clear`, and sharing is left to the `onShare` callback.
 */
import { useHolder } from '@/core/holders'
import { Icon } from '@/ui/Icon'
import type { MicroChat } from '../microChat'
import styles from './SelectionBars.module.css'

/** Replaces the header while the user is selecting messages. */
export function SelectionBar({ chat }: { chat: MicroChat }) {
  // At least 1 whenever the page shows this bar. Once the set is empty, `ChatView` puts the normal
  // header back.
  const count = useHolder(chat.selection.ids, (ids) => ids.size)
  return (
    <header className={styles.top}>
      <button type="button" className={styles.close} aria-label="取消选择" onClick={chat.selection.clear}>
        <Icon name="close" size={22} />
      </button>
      <h1 className={styles.count}>已选择 {count} 条</h1>
      <p className={styles.hint}>点击消息取消选择</p>
    </header>
  )
}

/** Replaces the input while the user is selecting messages. */
export const ShareBar = ({ chat, onShare }: { chat: MicroChat; onShare: () => void }) => (
  <footer className={styles.bottom}>
    <button type="button" className={styles.cancel} onClick={chat.selection.clear}>
      <Icon name="close" size={17} />
      取消选择
    </button>
    <p className={styles.note}>将按当前顺序分享到评论区</p>
    <button type="button" className={styles.share} onClick={onShare}>
      <Icon name="forum" size={16} />
      分享到评论区
    </button>
  </footer>
)
