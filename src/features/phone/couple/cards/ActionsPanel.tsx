import { useHolder } from '@/core/holders'
import { SecondaryButton, Tappable } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { Spinner } from '@/ui/Spinner'
import type { Romance } from '../romance'
import styles from './ActionsPanel.module.css'
import look from './card.module.css'

const ACTIONS = [
  { code: 'HUG', label: '抱抱', emoji: '🤗' },
  { code: 'KISS', label: '亲亲', emoji: '😘' },
  { code: 'PAT', label: '摸摸头', emoji: '🫳' },
  { code: 'HOLD_HANDS', label: '牵手', emoji: '🤝' },
  { code: 'CUDDLE', label: '贴贴', emoji: '💞' },
] as const

/** The actions, the agent's reply to the last one, and today's question. */
export function ActionsPanel({ romance, agentName }: { romance: Romance; agentName: string }) {
  const { busy, reply } = useHolder(romance.talk)
  return (
    <section className={`${look.card} ${look.rosy} ${styles.panel}`}>
      <div className={styles.actions} data-busy={busy ? '' : undefined}>
        {ACTIONS.map(({ code, label, emoji }) => (
          <Tappable
            key={code}
            className={styles.action}
            testId={`romance-action-${code}`}
            onTap={busy ? undefined : () => void romance.act(code, label)}
          >
            <span className={styles.emoji}>{emoji}</span>
            {label}
          </Tappable>
        ))}
      </div>
      <p className={look.quiet}>每次互动亲密值 +3（每天最多 +30），和发一条消息一样消耗能量。</p>
      {busy ? (
        <p className={`${styles.reply} ${styles.waiting}`} role="status">
          <Spinner size={14} color="var(--couple)" />
          {agentName} 正在回应…
        </p>
      ) : (
        reply && (
          <div className={styles.reply} role="status" data-testid="romance-reply">
            <b>{agentName} 的回应</b>
            <p className={styles.words}>{reply}</p>
            <span className={look.quiet}>完整的对话在聊天里</span>
          </div>
        )
      )}
      <TodayQuestion romance={romance} busy={busy} />
    </section>
  )
}

function TodayQuestion({ romance, busy }: { romance: Romance; busy: boolean }) {
  const question = useHolder(romance.question.state, ({ value }) => value)
  if (!question?.text) return null
  return (
    <div className={styles.question}>
      <header>
        <Icon name="help_outline" size={16} color="var(--couple)" />
        <b>今日情侣问答</b>
        {question.isAnswered && <span className={look.quiet}>今天已回答 ✓</span>}
      </header>
      <p>{question.text}</p>
      <SecondaryButton
        label={question.isAnswered ? '再说点什么' : '回答（亲密值 +10）'}
        height={38}
        testId="romance-answer"
        onTap={busy ? undefined : () => void romance.answer()}
      />
    </div>
  )
}
