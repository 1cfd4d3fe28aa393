import type { ChatSpark } from '@/shared/microChat/records/spark'
import { Icon, type IconName } from '@/ui/Icon'
import { formatFullDate } from '@/ui/text/times'
import styles from './ArchiveCard.module.css'
import page from './ChatSparkPage.module.css'

const RULES = '连续聊天按自然日计算，同一天多次聊天只累计 1 天。保持联系，火花会逐级生长。'
const WENT_OUT = '火花曾经点亮，但中断一天后已经熄灭。发送一条消息，会从第 1 天重新开始。'

const Row = ({ icon, label, value }: { icon: IconName; label: string; value: string }) => (
  <li className={styles.row}>
    <span className={styles.badge}>
      <Icon name={icon} size={14} />
    </span>
    <span className={styles.words}>
      {label}
      <strong>{value}</strong>
    </span>
  </li>
)

/** Shows how long the user and the agent have known each other, and how the days are counted. */
export const ArchiveCard = ({ spark }: { spark: ChatSpark }) => (
  <section className={`${page.card} ${styles.card}`}>
    <ul>
      <Row
        icon="favorite_border"
        label="相识纪念日"
        value={spark.friendSince ? formatFullDate(spark.friendSince) : '相识那天'}
      />
      <Row
        icon="chat_bubble_outline"
        label="最近一次聊天"
        value={spark.lastChatDate ? formatFullDate(spark.lastChatDate) : '暂无记录'}
      />
    </ul>
    <p className={styles.rules}>
      <Icon name="info_outlined" size={16} color="var(--phone-accent)" />
      {spark.visible && !spark.active ? WENT_OUT : RULES}
    </p>
  </section>
)
