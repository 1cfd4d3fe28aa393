/*
 * Shows the opponent's avatar and name, with one paragraph beside them: the spoken line, typing
 * dots or an idle text.
 */
import { TypingDots } from '@/ui/decorations/TypingDots'
import { GameAvatar } from '../games'
import styles from './AgentHeader.module.css'
import type { DavinciMatch } from './davinciMatch'

interface AgentHeaderProps {
  match: DavinciMatch
  line: string | undefined
  isThinking: boolean
}

/**
 * A line takes precedence over the dots, even while the agent is thinking. The keys make React
 * mount a new paragraph for each different text.
 */
export const AgentHeader = ({ match, line, isThinking }: AgentHeaderProps) => (
  <section className={styles.header}>
    <span className={styles.avatar}>
      <GameAvatar friend={{ name: match.agentName, avatarUrl: match.agentAvatarUrl }} size={50} />
    </span>
    <div className={styles.words}>
      <strong>{match.agentName}</strong>
      {line ? (
        <p key={line} className={styles.bubble} data-testid="davinci-line">
          {line}
        </p>
      ) : isThinking ? (
        <p key="pending">
          <TypingDots />
        </p>
      ) : (
        <p key="idle">正在观察牌序</p>
      )}
    </div>
  </section>
)
