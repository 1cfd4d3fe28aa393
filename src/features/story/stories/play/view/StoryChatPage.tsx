import { useEffect, useRef } from 'react'
import { useHolder } from '@/core/holders'
import { useBackGuard, usePageHolder } from '@/core/router'
import type { TalkListHandle } from '@/shared/talk/TalkList'
import { useTalkView } from '@/shared/talk/talkStore'
import { AiDisclosureLabel } from '@/ui/aiMarks'
import { useLetterFont } from '@/ui/fonts/useLetterFont'
import type { TextField } from '@/ui/form/TextInput'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { LoadErrorView, LoadingView } from '@/ui/states'
import { GameStatsBar } from '../game/GameStatsBar'
import { isGameSave } from '../playStore'
import { createStoryPlay, type StoryPlay } from '../storyPlay'
import { AffectionStrip } from './AffectionStrip'
import { MultiSelectBar } from './controls'
import { storyStage } from './endings'
import styles from './StoryChatPage.module.css'
import { StoryInputArea } from './StoryInputArea'
import { StoryTimeline } from './StoryTimeline'
import { StoryTopBar } from './StoryTopBar'

/** Plays a save of a story or card. */
export default function StoryChatPage({ conversationId }: { conversationId: string }) {
  const play = usePageHolder((page) => createStoryPlay(page, conversationId, storyStage))
  const loading = useHolder(play.state, (state) => state.loading)
  const loadError = useHolder(play.state, (state) => state.loadError)
  const save = useHolder(play.state, (state) => state.save)
  const scenicMode = useHolder(play.state, (state) => state.scenicMode)
  useLetterFont()
  useBackGuard(() => {
    play.setScenic(false)
    return !scenicMode
  })
  return (
    <div className={styles.page} data-testid="story-chat-page">
      {save && (
        <div className={styles.background}>
          <CachedImageView src={save.backgroundUrl || save.coverUrl} variant="medium" />
          <div className={styles.shade} data-hidden={scenicMode ? '' : undefined} />
        </div>
      )}
      {scenicMode && (
        <button
          type="button"
          className={styles.return}
          onClick={() => play.setScenic(false)}
          data-testid="story-scenic-exit"
        >
          <Icon name="auto_stories" size={17} />
          回到故事
        </button>
      )}
      {/* Hidden instead of removed, so that the list keeps its scroll position. */}
      <div className={styles.body} data-hidden={scenicMode ? '' : undefined} inert={scenicMode}>
        <StoryTopBar play={play} />
        {loading ? (
          <LoadingView />
        ) : loadError !== undefined || !save ? (
          <LoadErrorView title={loadError || '故事存档不存在'} retryLabel="重试" onRetry={() => void play.load()} />
        ) : (
          <OpenStory play={play} />
        )}
      </div>
    </div>
  )
}

function OpenStory({ play }: { play: StoryPlay }) {
  const save = useHolder(play.state, (state) => state.save)
  const { game, affection, affectionChanges } = useHolder(play.state, (state) => state.progress)
  const stateToken = useHolder(play.state, (state) => state.stateToken)
  const selected = useHolder(play.selection.ids, (ids) => ids.size)
  const input = useRef<TextField>(null)
  const list = useRef<TalkListHandle>(null)
  useTalkView(play, input, list)
  useEffect(() => void play.tellEnding(), [play])
  return (
    <>
      <div className={styles.above}>
        <AiDisclosureLabel margin="0 12px 6px" ground="rgb(8 8 16 / 62%)" />
        {save?.storyUpdated && (
          <button type="button" className={styles.update} onClick={() => void play.startNewSave()}>
            作者更新了故事，开新存档后生效
            <Icon name="chevron_right" size={18} />
          </button>
        )}
        {isGameSave(save) && game && <GameStatsBar game={game} turnKey={stateToken} />}
        <AffectionStrip affection={affection} changes={affectionChanges} turnKey={stateToken} />
      </div>
      <div className={styles.list}>
        <StoryTimeline key={save?.conversationId} play={play} ref={list} />
      </div>
      {selected > 0 ? (
        <MultiSelectBar
          count={selected}
          onShare={() => void play.shareSelectedMessages()}
          onCancel={play.selection.clear}
        />
      ) : (
        <StoryInputArea play={play} ref={input} />
      )}
    </>
  )
}
