/*
 * Plays back a match move by move, with a slider, a play button and a jump to the deciding move.
 * The player made for the page loads the replay and owns the current step. The controls change
 * that step, and the board is painted again from the replay and the new step. Sharing also goes
 * through the player, and its button is busy meanwhile.
 */
import { apiErrorTextOr } from '@/core/api'
import { useHolder, useLoaded } from '@/core/holders'
import { router, usePageHolder } from '@/core/router'
import { accentStyle } from '@/ui/accent'
import { ActionButton, TextButton } from '@/ui/buttons'
import { Slider } from '@/ui/form/Slider'
import { Icon } from '@/ui/Icon'
import { Painting } from '@/ui/painters/Painting'
import { ScrollArea } from '@/ui/scroll/ScrollArea'
import { LoadErrorView, LoadingView } from '@/ui/states'
import { GameHeaderButton } from '../games'
import { GomokuAvatar } from './GomokuAvatar'
import { GomokuReplayBoardPainter } from './GomokuReplayBoardPainter'
import styles from './GomokuReplayPage.module.css'
import { GOMOKU_ACCENT } from './gomokuPlay'
import { findFinalComment, type GomokuReplay } from './gomokuReplay'
import { createReplayPlayer, pictureAt } from './replayPlayer'

/**
 * Taken from the function itself, so the type follows each change to the player.
 */
type Player = ReturnType<typeof createReplayPlayer>

/**
 * The step is the number of moves shown, from 0 for an empty board up to count. With no moves, the
 * play button has no handler and the slider is disabled. Its maximum is then still 1, because a
 * range from 0 to 0 has no length to place the thumb on.
 */
function Controls({ player, count }: { player: Player; count: number }) {
  const step = useHolder(player.step)
  const isPlaying = useHolder(player.isPlaying)
  return (
    <div className={styles.controls}>
      <ActionButton
        label={isPlaying ? '暂停' : '播放'}
        className={styles.play}
        testId="replay-play"
        onTap={count > 0 ? player.togglePlay : undefined}
      >
        <Icon name={isPlaying ? 'pause' : 'play_arrow'} size={24} />
      </ActionButton>
      <Slider
        label={`第 ${step} 手`}
        value={step}
        min={0}
        max={Math.max(count, 1)}
        step={1}
        disabled={count === 0}
        onChange={player.goTo}
      />
      <output className={styles.count} data-testid="replay-step">
        {step}/{count}
      </output>
    </div>
  )
}

/**
 * The picture is derived from the replay and the step on each render, so going back is no
 * different from going forward. The jump is offered when there is a winning line, and the comment
 * section appears when the match has a final comment.
 */
function ReplayView({ replay, player }: { replay: GomokuReplay; player: Player }) {
  const step = useHolder(player.step)
  const comment = findFinalComment(replay)
  const { agentName, agentAvatarUrl, moves, winLine } = replay
  return (
    <>
      <div className={styles.board}>
        <Painting paint={GomokuReplayBoardPainter} inputs={pictureAt(replay, step)} />
      </div>
      <Controls player={player} count={moves.length} />
      {winLine.length > 0 && (
        <TextButton
          icon="emoji_events"
          label="跳到决定胜负的那一手"
          color={GOMOKU_ACCENT}
          onTap={player.goToDecision}
        />
      )}
      {comment && (
        <section className={styles.comment}>
          <GomokuAvatar player={{ name: agentName, avatarUrl: agentAvatarUrl }} size={44} />
          <div>
            <strong>{agentName}</strong>
            <p>{comment}</p>
          </div>
        </section>
      )}
    </>
  )
}

export default function GomokuReplayPage({ matchId }: { matchId: string }) {
  // The player belongs to the page and not to the view below, so the header can share the replay
  // and the error view can load it again.
  const player = usePageHolder((page) => createReplayPlayer(page, matchId))
  // The replay is tested before the error, so if both are present, the board stays on screen. With
  // neither, the loading view is shown.
  const { value: replay, error } = useLoaded(player.replay)
  const isSharing = useHolder(player.isSharing)
  return (
    <div className={styles.page} style={accentStyle(GOMOKU_ACCENT)} data-testid="gomoku-replay">
      <ScrollArea className={styles.area}>
        <header className={styles.header}>
          <GameHeaderButton icon="arrow_back_ios_new" label="返回" onTap={() => void router.back()} />
          <div>
            <h1>复盘</h1>
            {replay && (
              <p>
                与{replay.agentName}的 {replay.moves.length} 手对局
              </p>
            )}
          </div>
          {replay && (
            <ActionButton
              label="分享棋局"
              title="分享棋局"
              busy={isSharing}
              className={styles.share}
              testId="replay-share"
              onTap={() => void player.share()}
            >
              <Icon name="ios_share" size={20} />
            </ActionButton>
          )}
        </header>
        {replay ? (
          <ReplayView replay={replay} player={player} />
        ) : error ? (
          <LoadErrorView title={apiErrorTextOr(error, '复盘加载失败')} onRetry={() => void player.replay.refresh()} />
        ) : (
          <LoadingView />
        )}
      </ScrollArea>
    </div>
  )
}
