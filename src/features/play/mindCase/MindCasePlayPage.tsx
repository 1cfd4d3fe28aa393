/*
 * Runs the page of one game: it creates the game and its music, shows a waiting view until there
 * is a session, and then lays out the table. The game holder is the shared source of state; the
 * table subscribes to its busy and sealing flags and passes user actions back to it. Layers over
 * the table cover it while the memory is unread or the votes are being sealed. Going back passes
 * through a guard that may ask the user and abandon the game first.
 */
import { useHolder } from '@/core/holders'
import { useBackGuard, usePageHolder } from '@/core/router'
import { MicroChatAiDisclosureLine } from '@/ui/aiMarks'
import { assetUrl } from '@/ui/assetUrl'
import { Icon } from '@/ui/Icon'
import { DriftingMotesPainter, DriftingTilesPainter } from '@/ui/painters/ambient'
import { Painting } from '@/ui/painters/Painting'
import { createGameMusic, createGameSounds, type GameMusic, GamePage, GameWaitingView } from '../games'
import { ActionDock } from './ActionDock'
import { askToLeave } from './askToLeave'
import { CaseTopBar, RoundTrack, SuspicionStrip } from './CaseHeader'
import { CaseTimeline } from './CaseTimeline'
import { VIOLET } from './caseLook'
import { MemoryShardIntro } from './MemoryShard'
import styles from './MindCasePlayPage.module.css'
import { findNextSpeaker, isCaseOver, type MindCaseSession } from './mindCase'
import { createMindCaseGame, type MindCaseGame } from './mindCaseGame'
import { showTruth } from './TruthSheet'
import { showVoteReveal } from './VoteReveal'

/**
 * The phase grows by 1 for each 1500 of elapsed time, so 3000 gives 2.
 */
const motesAt = (elapsed: number) => ({ phase: elapsed / 1500 })
/**
 * A larger divisor makes these tiles drift more slowly than the motes: at 6000 the phase is 1.5,
 * where motesAt gives 4.
 */
const tilesAt = (elapsed: number) => ({ phase: elapsed / 4000 })

const SealingOverlay = () => (
  <div className={styles.sealing} role="status">
    <Painting paint={DriftingTilesPainter} inputs={tilesAt} />
    <span>
      <Icon name="how_to_vote" size={34} />
    </span>
    <strong>所有人正在封存答案</strong>
    <p>没有人能在揭晓前改票</p>
  </div>
)

interface TableProps {
  session: MindCaseSession
  game: MindCaseGame
  music: GameMusic
}

/**
 * The intro and the sealing layer come after the ordinary parts instead of replacing them, so the
 * timeline and dock stay mounted underneath and keep their state.
 */
function Table({ session, game, music }: TableProps) {
  // True for the busy value 'next' alone. Other work sets isBusy but must not make it look as if
  // another player were about to speak.
  const isWaiting = useHolder(game.state).busy === 'next'
  const isBusy = useHolder(game.isBusy)
  const isSealing = useHolder(game.isSealing)
  // The next speaker is looked up only during that wait; at other times the strip and the timeline
  // get undefined and point to nobody.
  const speaker = isWaiting ? findNextSpeaker(session) : undefined
  return (
    <>
      <CaseTopBar session={session} music={music} />
      <RoundTrack session={session} />
      <MicroChatAiDisclosureLine
        text="其他玩家由 AI 扮演 · 内容由人工智能生成"
        color="var(--text-dim)"
        ground="transparent"
      />
      <SuspicionStrip session={session} speakerId={speaker?.id} />
      <CaseTimeline session={session} isWaiting={isWaiting} speaker={speaker} />
      <ActionDock session={session} game={game} />
      {session.phase === 'MEMORY' && !isCaseOver(session) && (
        <MemoryShardIntro session={session} isBusy={isBusy} onSeal={() => void game.sealMemory()} />
      )}
      {isSealing && <SealingOverlay />}
    </>
  )
}

/**
 * Chooses the view first and then calls it with the session, so exactly one of the two opens. The
 * vote reveal plays the votes one by one, while the truth sheet shows the result at once.
 */
const showEnd = (session: MindCaseSession, byVote: boolean) => (byVote ? showVoteReveal : showTruth)(session)

/** A game in which one player has a memory of a different evening, but doesn't know it. */
export default function MindCasePlayPage({ sessionId }: { sessionId: string }) {
  // Game and music are created in one factory with the same page, which ties both to it. The game
  // receives showEnd as a function, so the choice of end view stays in this module.
  const { game, music } = usePageHolder((page) => ({
    game: createMindCaseGame(page, { sessionId, sounds: createGameSounds(page), showEnd }),
    music: createGameMusic(page, {
      asset: 'audio/licensed/game_undercover_tension.mp3',
      preferenceKey: 'sim_mind_case_music_enabled',
      volume: 0.25,
    }),
  }))
  const state = useHolder(game.state)
  // Decides between table and waiting view. The waiting view gets the whole state instead, since
  // this value alone can't tell loading from failure.
  const { value: session } = state

  useBackGuard(async () => {
    // Read from the holder at the moment of going back, so the guard judges the current game and
    // not the one from the last render.
    const now = game.state.get().value
    // Returning true lets the user leave without a question: there is no session yet, the case is
    // over, or a request is still running.
    if (!now || isCaseOver(now) || game.isBusy.get()) return true
    const answer = await askToLeave()
    // Abandoning is awaited before the page may close. Other defined answers leave with the game
    // kept, and an undefined answer keeps the user on the page.
    if (answer === 'abandon') await game.abandon()
    return answer !== undefined
  })

  const cover = assetUrl('assets/images/games/undercover_mind_case_v2.webp')
  return (
    <GamePage accent={VIOLET} ground="#131019" testId="mind-case">
      <div className={styles.scene} style={{ backgroundImage: `url("${cover}")` }}>
        <Painting paint={DriftingMotesPainter} inputs={motesAt} />
      </div>
      {session ? (
        <Table session={session} game={game} music={music} />
      ) : (
        <GameWaitingView
          state={state}
          loadingText="正在还原现场…"
          failedText="zod暂时无法加载"
          backLabel="返回"
          retryLabel="重试"
          onRetry={() => void game.reload()}
        />
      )}
    </GamePage>
  )
}
