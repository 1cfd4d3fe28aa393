import { Icon } from '@/ui/Icon'
import { ScrollArea, type ScrollAreaProps } from '@/ui/scroll/ScrollArea'
import styles from './chatStates.module.css'

/** Nothing was said yet. It can be pulled like the messages. */
export const ChatEmptyView = (room: Pick<ScrollAreaProps, 'onRefresh' | 'area'>) => (
  <ScrollArea {...room} className={styles.area}>
    <div className={styles.empty}>
      <Icon name="chat_bubble_outline" size={42} color="var(--phone-accent)" />
      <h2 className={styles.title}>还没有聊天记录</h2>
      <p className={styles.hint}>发送第一条消息开始聊天吧</p>
    </div>
  </ScrollArea>
)
