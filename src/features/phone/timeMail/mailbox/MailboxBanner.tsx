/*
 * The banner above the mailbox tabs, with the envelope, the number of unread replies, the postage
 * and a button for writing. Both numbers come from the loaded home data, and a count below 1 gives
 * a calm sentence instead of a number.
 */
import { Tappable } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { TimeMailEnvelopeArt } from '../look/TimeMailEnvelopeArt'
import type { TimeMailHome } from '../postOffice'
import styles from './MailboxBanner.module.css'

export const MailboxBanner = ({ home, onWrite }: { home: TimeMailHome; onWrite: () => void }) => (
  <section className={styles.banner}>
    <TimeMailEnvelopeArt size={142} progress={0.58} className={styles.art} />
    <h2>
      <Icon name="mail" size={18} color="var(--rose)" />
      <span>{home.unreadCount < 1 ? '邮差已经整理好今天的信箱' : `${home.unreadCount} 封新回信正在等你`}</span>
    </h2>
    <p>每封信收取 {home.postage} 能量邮资，寄出时扣除；智能体回信和失败重试不再另行扣费。</p>
    <Tappable className={styles.write} onTap={onWrite}>
      <Icon name="drafts" size={16} />
      写信
    </Tappable>
  </section>
)
