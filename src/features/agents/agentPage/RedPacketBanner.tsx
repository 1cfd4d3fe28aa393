import { useHolder } from '@/core/holders'
import { Icon } from '@/ui/Icon'
import type { OpenedAgent } from './openedAgent'
import styles from './RedPacketBanner.module.css'

/** Says that the author is giving away coins in the comments, as long as some are left. */
export function RedPacketBanner({ agent }: { agent: OpenedAgent }) {
  const packet = useHolder(agent.redPacket)
  if (packet?.status !== 'ACTIVE' || packet.remainCount < 1) return null
  return (
    <button type="button" className={styles.banner} onClick={() => void agent.openComments()}>
      <Icon name="redeem" size={26} color="#ffe2a8" />
      <span className={styles.words}>
        <strong>{packet.grabbed ? '你已经抢过这个红包啦' : '作者发了红包，快去评论区抢'}</strong>
        <span>
          还剩 {packet.remainCount}/{packet.totalCount} 个
        </span>
      </span>
      <span className={styles.pill}>去看看</span>
    </button>
  )
}
