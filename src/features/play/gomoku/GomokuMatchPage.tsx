/*
 * Shows one match with its header, players, board and turn panel, and the result over them when it
 * has ended. The play and its sounds are made once for the page and handed down, so the parts work
 * on the same state. Until there is a match, a waiting view shows the loading or failed state and
 * offers a retry.
 */
import { encodePathSegment } from '@/core/api'
import { useHolder } from '@/core/holders'
import { usePageHolder } from '@/core/router'
import { MicroChatAiDisclosureLine } from '@/ui/aiMarks'
import { ScrollArea } from '@/ui/scroll/ScrollArea'
import { GamePage, GameWaitingView } from '../games'
import { GomokuBoardView } from './GomokuBoardView'
import styles from './GomokuMatchPage.module.css'
import type { GomokuMatch } from './gomokuMatch'
import { createGomokuPlay, GOMOKU_ACCENT, type GomokuPlay } from './gomokuPlay'
import { createGomokuSounds, type GomokuSounds } from './gomokuSounds'
import { MatchHeader } from './MatchHeader'
import { Players } from './Players'
import { ResultCard } from './ResultCard'
import { TurnPanel } from './TurnPanel'

interface MatchViewProps {
  match: GomokuMatch
  play: GomokuPlay
  sounds: GomokuSounds
}

function MatchView({ match, play, sounds }: MatchViewProps) {
  // The finished game stays visible but is inert, so it takes no taps or focus. The result card is
  // placed outside that area, because it would be inert too if it were inside.
  const isOver = useHolder(play.isOver)
  return (
    <>
      <ScrollArea className={styles.game} area={{ inert: isOver }}>
        <MatchHeader match={match} play={play} sounds={sounds} />
        <MicroChatAiDisclosureLine
          text="对手由 AI 扮演 · 内容由人工智能生成"
          color="var(--text-dim)"
          ground="transparent"
        />
        <Players match={match} play={play} />
        <GomokuBoardView match={match} play={play} />
        <TurnPanel match={match} play={play} />
      </ScrollArea>
      {isOver && <ResultCard match={match} play={play} />}
    </>
  )
}

export default function GomokuMatchPage({ matchId }: { matchId: string }) {
  const { play, sounds } = usePageHolder((page) => {
    // The sounds come first because the play needs them when it is made.
    const made = createGomokuSounds(page)
    const opened = createGomokuPlay(page, matchId, made)
    // another game against the agent is a new match, which a reload of the page must open
    opened.state.watch(({ value }) => {
      // There is no value before the first load, and ordinary updates keep the same id, so neither
      // of them changes the address.
      if (value && value.id !== matchId) page.moveTo(`/simGomokuMatch?matchId=${encodePathSegment(value.id)}`)
    })
    return { sounds: made, play: opened }
  })
  const state = useHolder(play.state)
  // The match is checked before anything else, so as long as there is one, an error in the state
  // doesn't replace the board.
  const { value: match } = state
  return (
    <GamePage accent={GOMOKU_ACCENT} ground="linear-gradient(#231a2c, #17120f 70%)" testId="gomoku-match">
      {match ? (
        <MatchView match={match} play={play} sounds={sounds} />
      ) : (
        <GameWaitingView
          state={state}
          failedText="棋局加载失败"
          backLabel="返回游戏中心"
          onRetry={() => void play.reload()}
        />
      )}
    </GamePage>
  )
}
