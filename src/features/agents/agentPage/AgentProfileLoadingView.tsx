/*
 * Fills the agent page while its details are first loading. It takes no props and keeps no state,
 * and it shares the page's stylesheet.
 */
import { SkeletonBox } from '@/ui/decorations/SkeletonBox'
import { Icon } from '@/ui/Icon'
import { ProgressLine } from '@/ui/ProgressLine'
import styles from './AgentProfilePage.module.css'

/**
 * The grey boxes imitate a header row and two cards, with the name line at 70% width and the one
 * below at 45%. A corner radius of 19 is half the height of 38, which rounds the button's ends
 * fully.
 */
export const AgentProfileLoadingView = () => (
  <div className={styles.page}>
    <div className={styles.loading}>
      <span className={styles.badge}>
        <Icon name="auto_awesome" size={30} />
      </span>
      <p>正在加载模型信息…</p>
      <ProgressLine label="加载中" width={120} height={3} />
    </div>
    <div className={styles.skeleton}>
      <div className={styles.line}>
        <SkeletonBox width={64} height={64} shape="circle" />
        <div className={styles.words}>
          <SkeletonBox width="70%" height={18} />
          <SkeletonBox width="45%" height={12} />
        </div>
        <SkeletonBox width={84} height={38} cornerRadius={19} />
      </div>
      <SkeletonBox width="100%" height={74} cornerRadius={16} />
      <SkeletonBox width="100%" height={74} cornerRadius={16} />
    </div>
  </div>
)
