/*
 * Opens the sheet that tells how a match ended and reports where the user wants to go next. Title,
 * color and icon are fixed from the match at the moment of opening, while LastWord keeps watching
 * the followed match, so a late closing line can still appear in the open sheet.
 */
import { useHolder, type Watchable } from '@/core/holders'
import type { FollowedState } from '@/shared/followRecord'
import { ActionButton } from '@/ui/buttons'
import { TypingDots } from '@/ui/decorations/TypingDots'
import { Icon, type IconName } from '@/ui/Icon'
import { showGameSheet } from '../games'
import styles from './DavinciResultSheet.module.css'
import { type DavinciMatch, findClosingLine, isClosingLinePending } from './davinciMatch'
import { AMBER, RED, TEAL } from './stageCards'

interface Outcome {
  readonly title: string
  readonly accent: string
  readonly icon: IconName
}

/**
 * Used for every status without an entry in OUTCOMES, AGENT_WON among them.
 */
const LOST: Outcome = { title: '密码失守', accent: RED, icon: 'lock_open' }
const OUTCOMES: Readonly<Record<string, Outcome>> = {
  USER_WON: { title: '破译成功', accent: TEAL, icon: 'emoji_events' },
  USER_RESIGNED: { title: '密局中止', accent: AMBER, icon: 'flag' },
}

type FollowedMatch = Watchable<FollowedState<DavinciMatch>>

/** When the user opens the result, the agent's last message may still be on its way. */
function LastWord({ of }: { of: FollowedMatch }) {
  const { value: match } = useHolder(of)
  // An arrived line wins over the pending check, so the dots give way to the quote. If there is
  // neither, nothing is rendered.
  const line = match && findClosingLine(match)
  if (line) return <blockquote>{line}</blockquote>
  return match && isClosingLinePending(match) ? <TypingDots /> : null
}

/** Shows how the match has ended. Returns true if the user wants to go back to the lobby. */
export async function showDavinciResult(followed: FollowedMatch): Promise<boolean> {
  const { value: match } = followed.get()
  // Without a match there is nothing to show, and false keeps the caller on its page.
  if (!match) return false
  const { title, accent, icon } = OUTCOMES[match.status] ?? LOST
  const answer = await showGameSheet<boolean>(
    ({ close }) => (
      <div className={styles.body}>
        <span className={styles.icon}>
          <Icon name={icon} size={38} />
        </span>
        <h2>{title}</h2>
        <p>
          共进行 {match.roundNo} 轮 · {match.agentName}
        </p>
        <LastWord of={followed} />
        <div className={styles.buttons}>
          <ActionButton label="查看牌局" onTap={() => close(false)}>
            查看牌局
          </ActionButton>
          <ActionButton label="返回大厅" testId="davinci-leave" onTap={() => close(true)}>
            返回大厅
          </ActionButton>
        </div>
      </div>
    ),
    { accent, careful: true, testId: 'davinci-outcome' },
  )
  // Only the button for the lobby closes with true. Any other result, such as the false from
  // "查看牌局", means staying at the board.
  return answer === true
}
