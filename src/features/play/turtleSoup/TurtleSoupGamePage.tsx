/*
 * Builds the page of one game and connects its parts. The game and its music are created once for
 * the page, then the same game object goes to the top bar, the talk and the dock, which therefore
 * share its holders. The session flows down from `game.state`; actions flow back through the
 * game's methods. Until there is a session, the waiting view takes the place of the table.
 */
import { useHolder } from '@/core/holders'
import { usePageHolder } from '@/core/router'
import { MicroChatAiDisclosureLine } from '@/ui/aiMarks'
import { assetUrl } from '@/ui/assetUrl'
import { RippleRingsPainter } from '@/ui/painters/ambient'
import { Painting } from '@/ui/painters/Painting'
import { createGameMusic, createGameSounds, type GameMusic, GamePage, GameWaitingView } from '../games'
import { SoupDock } from './SoupDock'
import { SoupTalk } from './SoupTalk'
import { SoupTopBar } from './SoupTopBar'
import { COVER, GREEN } from './soupLook'
import { showSoupResult } from './soupSheets'
import styles from './TurtleSoupGamePage.module.css'
import type { TurtleSoupSession } from './turtleSoup'
import { createTurtleSoupGame, type TurtleSoupGame } from './turtleSoupGame'

const RIPPLE = 1500
/**
 * Gives the painter a phase from 0 up to, but not including, 1 that starts again after each
 * `RIPPLE`. At 3750, the remainder is 750, so the phase is 0.5.
 */
const rippleAt = (elapsed: number) => ({ phase: (elapsed % RIPPLE) / RIPPLE })

interface TableProps {
  session: TurtleSoupSession
  game: TurtleSoupGame
  music: GameMusic
}

const Table = ({ session, game, music }: TableProps) => (
  <>
    <SoupTopBar session={session} game={game} music={music} />
    <MicroChatAiDisclosureLine
      text="主持人由 AI 扮演 · 内容由人工智能生成"
      color="var(--text-dim)"
      ground="transparent"
    />
    <SoupTalk session={session} game={game} />
    <SoupDock session={session} game={game} />
  </>
)

interface GamePageProps {
  sessionId: string
  playIntro: boolean
}

/** The user asks questions about a strange story. An agent who knows the truth answers with yes or no. */
export default function TurtleSoupGamePage({ sessionId, playIntro }: GamePageProps) {
  const { game, music } = usePageHolder((page) => ({
    game: createTurtleSoupGame(page, {
      sessionId,
      playIntro,
      sounds: createGameSounds(page),
      // The game gets the result sheet as a callback. `soupSheets` already imports from
      // `turtleSoupGame`, so an import in the other direction would form a cycle. Nobody waits for
      // the sheet to close.
      showResult: (session) => void showSoupResult(session),
    }),
    music: createGameMusic(page, {
      asset: 'audio/licensed/game_turtle_mystery.mp3',
      preferenceKey: 'sim_turtle_soup_music_enabled',
      volume: 0.26,
    }),
  }))
  // A value is enough to show the table. Without one, the whole state goes to the waiting view,
  // together with a retry that reloads the game.
  const state = useHolder(game.state)
  return (
    <GamePage accent={GREEN} ground="#091112" testId="soup-game">
      <div className={styles.scene} style={{ backgroundImage: `url("${assetUrl(COVER)}")` }}>
        <Painting paint={RippleRingsPainter} inputs={rippleAt} />
      </div>
      {state.value ? (
        <Table session={state.value} game={game} music={music} />
      ) : (
        <GameWaitingView
          state={state}
          failedText="汤局暂时无法打开"
          backLabel="返回"
          onRetry={() => void game.reload()}
        />
      )}
    </GamePage>
  )
}
