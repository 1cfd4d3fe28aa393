/*
 * Runs the screen of a single match. The page holder creates the play, which owns the match and
 * its moves, and the music; until the play's state has a match, a waiting view with a retry is
 * shown instead of the board. MatchView then draws from two sources: the newest answer, and the
 * board of the step being told, which can lag behind it. Taps go back to the play, and they are
 * withheld while it isn't resting.
 */
import { useHolder } from '@/core/holders'
import { router, usePageHolder } from '@/core/router'
import { MicroChatAiDisclosureLine } from '@/ui/aiMarks'
import {
  createGameMusic,
  createGameSounds,
  GameHeaderButton,
  type GameMusic,
  GamePage,
  GameRulesButton,
  GameSwitchButton,
  GameWaitingView,
} from '../games'
import { AgentHeader } from './AgentHeader'
import { CodeMatchBackdropPainter } from './CodeBackdrop'
import styles from './DavinciMatchPage.module.css'
import { showDavinciResult } from './DavinciResultSheet'
import { canUserGuess, type DavinciMatch, isActive } from './davinciMatch'
import { createDavinciPlay, type DavinciPlay } from './davinciPlay'
import { GuessPanel } from './GuessPanel'
import { HandRow } from './HandRow'
import { StageCardView } from './StageCardView'
import { TEAL } from './stageCards'
import { TurnPanel } from './TurnPanel'

interface MatchViewProps {
  /** the latest answer, which may contain moves that aren't shown yet */
  match: DavinciMatch
  /**
   * Source of the stage, the agent's line, the choice and the resting flag, each watched
   * separately by MatchView.
   */
  play: DavinciPlay
  music: GameMusic
}

function MatchView({ match, play, music }: MatchViewProps) {
  // Undefined when no step is being told. The middle of the board then shows the TurnPanel instead
  // of a card, and the hands come from the newest answer.
  const stage = useHolder(play.stage)
  const line = useHolder(play.line)
  // Gates picking a tile and resigning. Without it, the user could act on a board that is still
  // catching up with the newest answer.
  const isResting = useHolder(play.isResting)
  const { tileId } = useHolder(play.choice)
  // the board after the moves that have been shown so far
  const shown = stage?.board ?? match
  // Searches from the end, because an earlier message says nothing about whether the agent is
  // writing now.
  const lastLine = match.actions.findLast(({ actionType }) => actionType === 'DIALOGUE')
  // During a step the board of that step decides, so the dots match what the user sees. With no
  // step, the agent counts as thinking only while its last message is pending; a match without
  // messages gives undefined === true, which is false.
  const isThinking = stage ? shown.phase === 'AGENT_TURN' : lastLine?.isPending === true
  return (
    <>
      <header className={styles.header}>
        <GameHeaderButton size={40} icon="arrow_back_ios_new" label="返回大厅" onTap={() => void router.back()} />
        <div className={styles.round}>
          <h1>第 {shown.roundNo} 轮</h1>
          <p>牌堆还剩 {shown.deckCount} 张</p>
        </div>
        <GameSwitchButton size={40} of={music} />
        <GameRulesButton size={40} kind="davinci" />
        {isActive(shown) && (
          <GameHeaderButton
            size={40}
            icon="flag"
            label="结束对局"
            onTap={isResting ? () => void play.resign() : undefined}
          />
        )}
      </header>
      <MicroChatAiDisclosureLine
        text="对手由 AI 扮演 · 内容由人工智能生成"
        color="var(--text-dim)"
        ground="transparent"
      />
      <AgentHeader match={match} line={line} isThinking={isThinking} />
      <main className={styles.board}>
        <HandRow
          label="对方密码"
          tiles={shown.agentHand}
          chosenId={isActive(shown) ? tileId : undefined}
          focusId={stage?.focusId}
          onPick={canUserGuess(match) && isResting ? play.pickTile : undefined}
        />
        <div className={styles.middle}>
          {stage ? (
            <StageCardView key={stage.card.id} card={stage.card} />
          ) : (
            <TurnPanel match={match} hasTarget={tileId !== undefined} isBusy={!isResting} />
          )}
        </div>
        <HandRow label="你的密码" tiles={shown.userHand} focusId={stage?.focusId} />
      </main>
      <GuessPanel match={shown} play={play} />
    </>
  )
}

export default function DavinciMatchPage({ matchId, playOpening }: { matchId: string; playOpening: boolean }) {
  // Both holders get the same page, and showResult uses it too, to find out whether the page still
  // exists.
  const { play, music } = usePageHolder((page) => ({
    play: createDavinciPlay(page, {
      matchId,
      playOpening,
      sounds: createGameSounds(page),
      // The sheet can stay open for long. page.alive is read after the wait, because going back
      // once this page is gone would close whichever page the user is on by then.
      async showResult(now) {
        if ((await showDavinciResult(now)) && page.alive) await router.back()
      },
    }),
    music: createGameMusic(page, {
      asset: 'audio/licensed/game_davinci_cipher.mp3',
      preferenceKey: 'sim_davinci_music_enabled',
      volume: 0.24,
    }),
  }))
  const state = useHolder(play.state)
  // Any match in the state is enough to show the board. Only without one does the waiting view get
  // the whole state.
  const { value: match } = state
  return (
    <GamePage accent={TEAL} ground="linear-gradient(#141d1f, #0a0e0f 75%)" testId="davinci-match">
      <CodeMatchBackdropPainter />
      {match ? (
        <MatchView match={match} play={play} music={music} />
      ) : (
        <GameWaitingView
          state={state}
          failedText="对局无法加载"
          backLabel="返回大厅"
          onRetry={() => void play.reload()}
        />
      )}
    </GamePage>
  )
}
