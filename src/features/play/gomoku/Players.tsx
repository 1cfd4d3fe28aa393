/*
 * Shows both players of a match side by side, with the move count between them and the current
 * speech below. The match may already contain an agent stone that `play.hiddenCell` still keeps
 * from view. Until it appears, everything here describes the position before it: the agent's card
 * stays active and the count leaves that stone out. `SpeechBubble` follows `play.speech` by
 * itself.
 */
import { useHolder } from '@/core/holders'
import { CrossFade } from '@/ui/CrossFade'
import { textOfLine } from './agentLines'
import { GomokuAvatar } from './GomokuAvatar'
import { type GomokuMatch, isUserTurn } from './gomokuMatch'
import type { GomokuPlay } from './gomokuPlay'
import styles from './Players.module.css'

/**
 * A style without an entry, such as the "BALANCED" that `readGomokuMatch` falls back to, is shown
 * as 平衡型棋风.
 */
const STYLES: Readonly<Record<string, string>> = {
  AGGRESSIVE: '进攻型棋风',
  DEFENSIVE: '稳守型棋风',
  TRICKY: '喜欢设局',
}

interface PlayerCardProps {
  player: { name: string; avatarUrl: string | undefined }
  isBlack: boolean
  caption: string
  isActive: boolean
  /** the picture is at the right */
  isMirrored?: boolean
}

const PlayerCard = ({ player, isBlack, caption, isActive, isMirrored }: PlayerCardProps) => (
  <div className={styles.card} data-active={isActive ? '' : undefined} data-mirrored={isMirrored ? '' : undefined}>
    <GomokuAvatar player={player} size={42} ring={isActive ? '#8fbf9f' : undefined} />
    <div className={styles.words}>
      <strong>{player.name}</strong>
      <span>
        <i data-black={isBlack ? '' : undefined} />
        <span className={styles.caption}>{caption}</span>
      </span>
    </div>
  </div>
)

function SpeechBubble({ play }: { play: GomokuPlay }) {
  // The line's id names the content of the cross-fade, so two messages with equal text still count
  // as different ones.
  const line = useHolder(play.speech)?.line
  return (
    <div className={styles.speech}>
      <CrossFade name={line?.id ?? 'silence'} ms={220}>
        {line && (
          <div className={styles.bubble} data-agents={line.isAgents ? '' : undefined} data-testid="gomoku-speech">
            <p>{textOfLine(line)}</p>
          </div>
        )}
      </CrossFade>
    </div>
  )
}

export function Players({ match, play }: { match: GomokuMatch; play: GomokuPlay }) {
  // With a `moveCount` of 2 and a hidden stone, the number between the cards is 1.
  const isThinking = useHolder(play.hiddenCell) !== undefined
  // The service's answer can already give the turn back to the user, so the hidden stone has to be
  // checked as well.
  const isUsersTurn = isUserTurn(match) && !isThinking
  const isBlack = match.userStone === 1
  return (
    <>
      <div className={styles.players}>
        <PlayerCard
          player={{ name: match.agentName, avatarUrl: match.agentAvatarUrl }}
          isBlack={!isBlack}
          caption={STYLES[match.playStyle] ?? '平衡型棋风'}
          isActive={isThinking || (match.status === 'ACTIVE' && !isUsersTurn)}
        />
        <p className={styles.versus}>
          <b>VS</b>
          <span>{match.moveCount - (isThinking ? 1 : 0)} 手</span>
        </p>
        <PlayerCard
          player={{ name: match.userName, avatarUrl: match.userAvatarUrl }}
          isBlack={isBlack}
          caption={isBlack ? '执黑先行' : '执白应战'}
          isActive={isUsersTurn}
          isMirrored
        />
      </div>
      <SpeechBubble play={play} />
    </>
  )
}
