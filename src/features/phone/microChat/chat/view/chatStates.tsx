import { useHolder } from '@/core/holders'
import { router, usePageHolder, usePageResult } from '@/core/router'
import { describeRefusal, followRequest } from '@/features/phone/friends'
import { PrimaryButton, SecondaryButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { ScrollArea, type ScrollAreaProps } from '@/ui/scroll/ScrollArea'
import { EmptyStateView } from '@/ui/states'
import type { MicroChat } from '../microChat'
import styles from './chatStates.module.css'

/** Shown if there are no messages. Like the messages, it can be pulled down to refresh. */
export const ChatEmptyView = (room: Pick<ScrollAreaProps, 'onRefresh' | 'area'>) => (
  <ScrollArea {...room} className={styles.area}>
    <div className={styles.empty}>
      <Icon name="chat_bubble_outline" size={42} color="var(--phone-accent)" />
      <h2 className={styles.title}>还没有聊天记录</h2>
      <p className={styles.hint}>发送第一条消息开始聊天吧</p>
    </div>
  </ScrollArea>
)

/**
 * Shown if the agent isn't a friend yet: the user can send a friend request. When the agent accepts, the chat opens by
 * itself.
 */
export function StrangerView({ chat }: { chat: MicroChat }) {
  const { agentName, agentAvatar } = useHolder(chat.header)
  const request = usePageHolder((page) => followRequest(page, chat.agentId, chat.retry))
  const { value: asked } = useHolder(request.state)
  const look = () => {
    void request.look()
    chat.retry()
  }
  // many agents accept immediately
  usePageResult('/dezIVFriendAdd', look)
  if (asked?.state === 'waiting')
    return (
      <EmptyStateView icon="how_to_reg" title="好友申请已发送" message="对方通过后就可以聊天了">
        <SecondaryButton label="刷新" icon="refresh" height={40} expand={false} onTap={look} />
      </EmptyStateView>
    )
  const agent = { model_id: chat.agentId, model_name: agentName, avatar_url: agentAvatar }
  const ask = () => void router.push('/dezIVFriendAdd', agent)
  return (
    <EmptyStateView
      icon="person_add"
      title="你们还不是好友"
      message={asked ? describeRefusal(asked) : '加为好友后就可以聊天了'}
    >
      <PrimaryButton label="添加好友" height={40} glow={false} onTap={ask} />
    </EmptyStateView>
  )
}
