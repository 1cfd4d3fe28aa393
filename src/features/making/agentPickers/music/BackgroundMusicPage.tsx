/*
 * Draws the page on which the user listens to background music and picks one track. The picker
 * holds the list, the selection, the tag filter and the single sound player, and the components
 * here read it through useHolder and call its methods. Selecting and listening are independent: a
 * tap on a card changes only the selection, a tap on its play button only the preview. Nothing
 * reaches the page that asked until the confirm button closes this one with the result.
 */
import type { CSSProperties, PointerEvent, ReactNode } from 'react'
import { useHolder } from '@/core/holders'
import { usePage, usePageHolder } from '@/core/router'
import type { BackgroundMusic } from '@/shared/records/backgroundMusic'
import { ActionButton, PrimaryButton, Tappable } from '@/ui/buttons'
import { EqualizerBars } from '@/ui/EqualizerBars'
import { Icon } from '@/ui/Icon'
import { PageFrame } from '@/ui/PageFrame'
import { Spinner } from '@/ui/Spinner'
import { LoadErrorView, LoadingView } from '@/ui/states'
import { steadyColor } from '@/ui/steadyColor'
import styles from './BackgroundMusicPage.module.css'
import { createMusicPicker, formatPlace, type MusicPicker, musicTags, visibleMusic } from './musicPicker'

const TAG_COLORS = [
  '#6366f1',
  '#8b5cf6',
  '#ec4899',
  '#f43f5e',
  '#f97316',
  '#eab308',
  '#22c55e',
  '#14b8a6',
  '#06b6d4',
  '#3b82f6',
]
/**
 * The cast is needed because CSSProperties doesn't know custom properties such as --tone.
 */
const toned = (tag: string) => ({ '--tone': steadyColor(tag, TAG_COLORS) }) as CSSProperties

export default function BackgroundMusicPage({ musicId }: { musicId: string | undefined }) {
  const page = usePage()
  // An undefined musicId falls back to the empty id, so the card for no music starts out selected.
  const picker = usePageHolder((own) => createMusicPicker(own, musicId))
  const state = useHolder(picker.state)
  const { loading, errorText, selectedId, tracks } = state
  // The footer waits for this, since the selected id can't be looked up before the list has
  // arrived.
  const isReady = !loading && !errorText
  // Undefined means that the selected id isn't in the list. Choosing no music gives a record with
  // an empty id instead, so the page that asked can tell the two apart.
  const chosen = picker.result()
  return (
    <PageFrame
      title="选择背景音乐"
      actions={<Icon name="queue_music" size={24} color="var(--accent)" className={styles.emblem} />}
      fixed
      testId="music-page"
      footer={
        isReady && (
          <div className={styles.confirm}>
            <p>已选择：{chosen?.name ?? '原来的音乐（已下架）'}</p>
            <PrimaryButton label="确认选择" height={50} onTap={() => page.close(chosen)} />
          </div>
        )
      }
    >
      {!loading && tracks.length > 0 && <MusicTagBar picker={picker} tags={musicTags(tracks)} tag={state.tag} />}
      {loading ? (
        <LoadingView />
      ) : errorText ? (
        <LoadErrorView title={errorText} onRetry={() => void picker.load()} />
      ) : (
        <div className={styles.list}>
          <MusicCard selected={selectedId === ''} onTap={() => picker.select('')}>
            <span className={styles.tile}>
              <Icon name="music_off" size={22} />
            </span>
            <span className={styles.words}>无背景音乐</span>
            <SelectMark selected={selectedId === ''} />
          </MusicCard>
          {visibleMusic(state).map((track) => (
            <MusicTrackRow key={track.id} picker={picker} track={track} selected={track.id === selectedId} />
          ))}
        </div>
      )}
    </PageFrame>
  )
}

/**
 * An undefined tag stands for all tracks. Tapping a chosen tag clears it, because filter treats
 * the same tag as a toggle, and tapping the first chip twice simply leaves it undefined.
 */
function MusicTagBar({ picker, tags, tag }: { picker: MusicPicker; tags: readonly string[]; tag: string | undefined }) {
  // Without tags the bar would hold nothing but the chip for all tracks.
  if (tags.length === 0) return null
  return (
    <div className={styles.tagBar}>
      <Tappable className={styles.chip} onTap={() => picker.filter(undefined)}>
        <span data-chosen={tag === undefined}>全部</span>
      </Tappable>
      {tags.map((name) => (
        <Tappable key={name} className={styles.chip} style={toned(name)} onTap={() => picker.filter(name)}>
          <span data-chosen={tag === name}>{name}</span>
        </Tappable>
      ))}
    </div>
  )
}

interface MusicCardProps {
  selected: boolean
  onTap: () => void
  children: ReactNode
  /**
   * Drawn outside the row with the selecting button, so that dragging in it doesn't select the
   * music.
   */
  below?: ReactNode
}

/** A tap anywhere selects the music, except on the play button and the progress bar. */
const MusicCard = ({ selected, onTap, children, below }: MusicCardProps) => (
  <article className={styles.card} data-selected={selected}>
    <div className={styles.row}>
      <button type="button" className={styles.choose} aria-pressed={selected} aria-label="选择" onClick={onTap} />
      {children}
    </div>
    {below}
  </article>
)

const SelectMark = ({ selected }: { selected: boolean }) => (
  <span className={styles.mark} data-selected={selected}>
    {selected && <Icon name="check" size={16} />}
  </span>
)

interface MusicTrackRowProps {
  picker: MusicPicker
  track: BackgroundMusic
  selected: boolean
}

function MusicTrackRow({ picker, track, selected }: MusicTrackRowProps) {
  const isPreviewed = useHolder(picker.state, ({ previewId }) => previewId === track.id)
  // All rows share one player, so its phase counts only for the previewed row. While track 2
  // plays, row 2 sees 'playing' and row 1 sees 'idle'.
  const phase = useHolder(picker.sound, (sound) => (isPreviewed ? sound.phase : 'idle'))
  // A paused track is neither playing nor loading: it shows the play icon again but keeps its
  // progress bar, which disappears only when idle.
  const isPlaying = phase === 'playing'
  const isLoading = phase === 'loading'
  return (
    <MusicCard
      selected={selected}
      onTap={() => picker.select(track.id)}
      below={phase !== 'idle' && <MusicProgressBar picker={picker} />}
    >
      <ActionButton
        label={isPlaying ? `暂停 ${track.name}` : `试听 ${track.name}`}
        className={isPlaying || isLoading ? `${styles.tile} ${styles.active}` : styles.tile}
        onTap={() => void picker.togglePreview(track)}
      >
        {isLoading ? <Spinner size={20} color="currentColor" /> : <Icon name={isPlaying ? 'pause' : 'play_arrow'} />}
      </ActionButton>
      <span className={styles.words}>
        <b data-active={isPlaying || isLoading}>{track.name}</b>
        <span className={styles.tags}>
          {track.tags.map((tag) => (
            <i key={tag} style={toned(tag)}>
              {tag}
            </i>
          ))}
        </span>
      </span>
      {isPlaying ? <EqualizerBars size="large" /> : <SelectMark selected={selected} />}
    </MusicCard>
  )
}

function MusicProgressBar({ picker }: { picker: MusicPicker }) {
  const { position, length } = useHolder(picker.sound)
  // Serves both pointer events, so a press jumps to a place and a drag goes on from there.
  const seek = (event: PointerEvent<HTMLElement>) => {
    // Capturing the pointer keeps the moves coming when the finger leaves the thin bar. Moves
    // without a pressed button are mere hovering and must not seek.
    if (event.type === 'pointerdown') event.currentTarget.setPointerCapture(event.pointerId)
    else if (event.buttons === 0) return
    // The place is passed on as a share of the width: on a bar from 100 to 300, a press at 150
    // gives 0.25.
    const { left, width } = event.currentTarget.getBoundingClientRect()
    picker.seek((event.clientX - left) / width)
  }
  // The length may still be 0, which would make the division useless. Otherwise 3 of 9 seconds
  // gives a third, and the cap keeps the bar within its track.
  const share = length > 0 ? Math.min(1, position / length) : 0
  return (
    <div className={styles.progress}>
      {formatPlace(position)}
      <span className={styles.track} onPointerDown={seek} onPointerMove={seek}>
        <i style={{ width: `${share * 100}%` }} />
      </span>
      {formatPlace(length)}
    </div>
  )
}
