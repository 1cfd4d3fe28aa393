/*
 * Shows the title, the opponent's name, the rules and sound switches, and a short status of the
 * match. The status is worked out on each render from the match and from whether the play is still
 * hiding a stone.
 */
import type { CSSProperties } from 'react'
import { useHolder } from '@/core/holders'
import { router } from '@/core/router'
import { GameHeaderButton, GameRulesButton, GameSwitchButton } from '../games'
import { type GomokuMatch, isUserTurn } from './gomokuMatch'
import type { GomokuPlay } from './gomokuPlay'
import type { GomokuSounds } from './gomokuSounds'
import styles from './MatchHeader.module.css'

/**
 * The keys are plain strings, so a status that isn't listed gives undefined, and the caller falls
 * back to a neutral word.
 */
const RESULTS: Readonly<Record<string, string>> = {
  USER_WON: '你赢了',
  AGENT_WON: '对方赢了',
  USER_RESIGNED: '已认输',
  DRAW: '平局',
  DECLINED: '未接受',
}

const GREEN = '#8fbf9f'

/**
 * The order of the checks matters. While a stone is hidden, the match may already be over or back
 * at the user's turn, so that check comes before the status and the turn. Otherwise the text would
 * tell the result before the board shows the stone.
 */
function describeStatus(match: GomokuMatch, isAgentThinking: boolean): { text: string; color?: string } {
  if (match.status === 'INVITED') return { text: '等待回应', color: '#d97757' }
  if (isAgentThinking) return { text: '对方回合' }
  if (match.status !== 'ACTIVE') return { text: RESULTS[match.status] ?? '棋局' }
  return isUserTurn(match) ? { text: '你的回合', color: GREEN } : { text: '对方回合' }
}

interface MatchHeaderProps {
  match: GomokuMatch
  play: GomokuPlay
  sounds: GomokuSounds
}

export function MatchHeader({ match, play, sounds }: MatchHeaderProps) {
  // A hidden cell means that the opponent's move is known but not shown yet.
  const isThinking = useHolder(play.hiddenCell) !== undefined
  const { text, color } = describeStatus(match, isThinking)
  return (
    <header className={styles.header}>
      <GameHeaderButton size={40} icon="arrow_back_ios_new" label="返回游戏中心" onTap={() => void router.back()} />
      <div className={styles.names}>
        <h1>五子棋</h1>
        <p>与{match.agentName}对局</p>
      </div>
      <GameRulesButton size={36} kind="gomoku" />
      <GameSwitchButton of={sounds.stones} what="落子音效" icons={['volume_up', 'volume_off']} />
      <GameSwitchButton of={sounds.music} />
      <span
        className={styles.status}
        style={color ? ({ '--tone': color } as CSSProperties) : undefined}
        data-testid="gomoku-status"
      >
        {text}
      </span>
    </header>
  )
}
