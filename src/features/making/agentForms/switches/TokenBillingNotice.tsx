import { FormNotice } from '@/ui/form/FormNotice'
import styles from './TokenBillingNotice.module.css'

/** Shown on the page of an agent whose chats are always billed by tokens. */
export const TokenBillingNotice = () => (
  <section className={styles.card} data-testid="force-token-notice-card">
    <FormNotice
      icon="toll"
      accent="var(--warning)"
      text="作者为这个智能体开启了按 token 计费：和它聊天按实际用量扣能量（设定越长每条越贵），不享受畅聊卡和限免；只能使用标有 token 单价的模型。"
    />
  </section>
)
