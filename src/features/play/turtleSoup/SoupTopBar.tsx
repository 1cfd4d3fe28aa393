/*
 * Shows who hosts the game, how far it has come and the buttons for music, rules and further
 * actions. The number of questions comes from the game's holder, while the limit and the status
 * come from the session. Ending the game takes two steps: the sheet asks the user, and only a yes
 * leads to `giveUp`.
 */
import { useHolder } from '@/core/holders'
import { router } from '@/core/router'
import { GameAvatar, GameHeaderButton, type GameMusic, GameRulesButton, GameSwitchButton } from '../games'
import styles from './SoupTopBar.module.css'
import { askForGameAction } from './soupSheets'
import { hostOf, isSessionActive, isSessionSolved, type TurtleSoupSession } from './turtleSoup'
import type { TurtleSoupGame } from './turtleSoupGame'

/**
 * An active game shows its count, such as 5/20. After that only solved and not solved are told
 * apart.
 */
function statusLine(session: TurtleSoupSession, questionCount: number): string {
  if (isSessionActive(session)) return `主持中 · ${questionCount}/${session.maxQuestions} 问`
  return isSessionSolved(session) ? '真相已还原' : '本局已结束'
}

interface SoupTopBarProps {
  session: TurtleSoupSession
  game: TurtleSoupGame
  music: GameMusic
}

export function SoupTopBar({ session, game, music }: SoupTopBarProps) {
  const questionCount = useHolder(game.questionCount)
  // The progress bar divides by this, so a limit of 0 gives an empty bar instead of a division by
  // zero. 5 of 20 questions give 0.25, and a count above the limit stays at 1.
  const { maxQuestions } = session
  const openActions = async () => {
    // The sheet offers the end of the game only if the session is active when the button is
    // tapped.
    if (await askForGameAction(isSessionActive(session))) await game.giveUp()
  }
  return (
    <header className={styles.bar}>
      <GameHeaderButton size={36} icon="arrow_back_ios_new" label="返回" onTap={() => void router.back()} />
      <GameAvatar friend={hostOf(session)} size={36} />
      <div className={styles.names}>
        <h1>{session.agentName}</h1>
        <p>{statusLine(session, questionCount)}</p>
      </div>
      <GameSwitchButton of={music} />
      <GameRulesButton size={36} kind="turtleSoup" />
      <GameHeaderButton size={36} icon="more_horiz" label="对局操作" onTap={() => void openActions()} />
      <progress value={maxQuestions > 0 ? Math.min(questionCount / maxQuestions, 1) : 0} aria-label="已提问" />
    </header>
  )
}
