/*
 * Shows how a match ended, the agent's closing message, and the ways to go on: a rematch, the
 * replay or back. `describeOutcome` turns the status into words and a colour, and
 * `findClosingLine` looks for the message. As long as there is no message, `isAgentWriting`
 * decides between a spinner and a text saying that none was left.
 */
import type { CSSProperties } from 'react'
import { useHolder } from '@/core/holders'
import { router } from '@/core/router'
import { ActionButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { Spinner } from '@/ui/Spinner'
import { GameHeaderButton } from '../games'
import { findClosingLine, textOfLine } from './agentLines'
import { GomokuAvatar } from './GomokuAvatar'
import type { GomokuMatch } from './gomokuMatch'
import { GOMOKU_ACCENT, type GomokuPlay } from './gomokuPlay'
import styles from './ResultCard.module.css'

/**
 * `color` tints the card through the CSS variable `--tone` and is also the ring around the agent's
 * picture.
 */
interface Outcome {
  readonly title: string
  readonly line: string
  readonly color: string
}

const CORAL = '#d97757'

/**
 * The checks go from special to general. The last return takes every status not handled before it,
 * so both AGENT_WON and USER_RESIGNED are told as a win of the agent. A new status would end up
 * there, too.
 */
function describeOutcome({ status, agentName, moveCount, dialogues }: GomokuMatch): Outcome {
  // DECLINED covers two cases. If the agent's invitation message has failed, the user reads that
  // the invitation wasn't delivered and can be repeated, otherwise that the agent didn't join.
  const isUndelivered = dialogues.some(
    (line) => line.isAgents && line.trigger === 'INVITATION' && line.status === 'FAILED',
  )
  if (status === 'DECLINED')
    return isUndelivered
      ? { title: '邀请未送达', line: '连接暂时不稳定，可以重新邀请一次', color: CORAL }
      : { title: '邀请未接受', line: `${agentName}这次没有加入对局`, color: CORAL }
  if (status === 'USER_WON') return { title: '胜利', line: `你在 ${moveCount} 手完成了五连`, color: '#8fbf9f' }
  if (status === 'DRAW') return { title: '平局', line: `${moveCount} 手后，棋盘没有分出胜负`, color: GOMOKU_ACCENT }
  return { title: '惜败', line: `这一局由 ${agentName} 拿下`, color: CORAL }
}

export function ResultCard({ match, play }: { match: GomokuMatch; play: GomokuPlay }) {
  // Holds the name of the running action. Only "rematch" shows the spinner, but any name disables
  // the rematch button.
  const busy = useHolder(play.state, (state) => state.busy)
  const { title, line, color } = describeOutcome(match)
  const reply = findClosingLine(match)
  // A readable reply ends the waiting even if the agent is still writing something else. The
  // rematch button has no handler while waiting.
  const isWaiting = !reply && match.isAgentWriting
  // The replay button gets this handler for every status except DECLINED.
  const openReplay = () => void router.push('/simGomokuReplay', { matchId: match.id })
  return (
    <div className={styles.scrim} data-five={match.winLine.length > 0 ? '' : undefined}>
      <section className={styles.card} style={{ '--tone': color } as CSSProperties} data-testid="gomoku-result">
        <h2>{title}</h2>
        <p className={styles.line}>{line}</p>
        <div className={styles.reply}>
          <GomokuAvatar player={{ name: match.agentName, avatarUrl: match.agentAvatarUrl }} size={44} ring={color} />
          <div>
            <strong>{match.agentName}</strong>
            {isWaiting ? (
              <p className={styles.writing}>
                <Spinner size={15} color={GOMOKU_ACCENT} />
                正在生成赛后回应...
              </p>
            ) : (
              <p>{reply ? textOfLine(reply) : '没有留下赛后回应。'}</p>
            )}
          </div>
        </div>
        <div className={styles.buttons}>
          <ActionButton
            label="再来一局"
            busy={busy === 'rematch'}
            className={styles.again}
            testId="gomoku-again"
            onTap={busy || isWaiting ? undefined : () => void play.playAgain()}
          >
            <Icon name="refresh" size={18} />
            再来一局
          </ActionButton>
          <ActionButton
            label="复盘"
            className={styles.replay}
            testId="gomoku-open-replay"
            onTap={match.status === 'DECLINED' ? undefined : openReplay}
          >
            <Icon name="history" size={18} />
            复盘
          </ActionButton>
          <GameHeaderButton icon="arrow_back_ios_new" label="返回游戏中心" onTap={() => void router.back()} />
        </div>
      </section>
    </div>
  )
}
