import { failureKindOf } from '@/core/api'
import { stateHolder, type Watchable } from '@/core/holders'
import { createSoundPlayer, type SoundOptions } from '@/core/media/soundPlayer'
import type { Page } from '@/core/router'
import type { BackgroundMusic } from '@/shared/records/backgroundMusic'
import { fetchBackgroundMusic } from '../api'

const NO_MUSIC: BackgroundMusic = { id: '', name: '无背景音乐', url: '', tags: [] }

export interface MusicPickerState {
  readonly tracks: readonly BackgroundMusic[]
  readonly loading: boolean
  /** Shown instead of the list until it is loaded again. */
  readonly errorText: string | undefined
  /** Empty for no music. */
  readonly selectedId: string
  /** The track that the user is listening to. */
  readonly previewId: string | undefined
  readonly tag: string | undefined
}

const describeFailure = (error: unknown) =>
  failureKindOf(error) === 'timeout' ? '请求超时，请重试' : '网络异常，请检查连接'

/** Lets the user choose music for an agent or a story, and listen to it first. */
export function createMusicPicker(
  page: Pick<Page, 'alive' | 'onClose'>,
  selectedId = '',
  tools?: SoundOptions['tools'],
) {
  const player = createSoundPlayer(page, { kind: 'music', tools })
  const state = stateHolder<MusicPickerState>({
    tracks: [],
    loading: true,
    errorText: undefined,
    selectedId,
    previewId: undefined,
    tag: undefined,
  })

  async function load() {
    state.patch({ loading: true, errorText: undefined })
    try {
      state.patch({ tracks: await fetchBackgroundMusic(), loading: false })
    } catch (error) {
      state.patch({ loading: false, errorText: describeFailure(error) })
    }
  }
  void load()

  return {
    state: state as Watchable<MusicPickerState>,
    sound: player.state,
    load,
    select: (id: string) => state.patch({ selectedId: id }),
    /** Selecting the same tag again shows all tracks. */
    filter(tag: string | undefined) {
      state.set((old) => ({ ...old, tag: tag === old.tag ? undefined : tag }))
      const { previewId } = state.get()
      if (visibleMusic(state.get()).some(({ id }) => id === previewId)) return
      // otherwise it would go on without a button to stop it
      player.stop()
      state.patch({ previewId: undefined })
    },
    seek: player.seek,
    async togglePreview({ id, url }: BackgroundMusic) {
      if (!url) return
      // two tracks may have the same URL
      const isOther = state.get().previewId !== id
      state.patch({ previewId: id })
      try {
        await (isOther ? player.play(url) : player.toggle(url))
      } catch {
        state.patch({ errorText: '播放失败，请重试', previewId: undefined })
      }
    },
    /** Undefined if the selected track is no longer available. The page that asked then keeps its music. */
    result(): BackgroundMusic | undefined {
      const { tracks, selectedId: id } = state.get()
      return id ? tracks.find((track) => track.id === id) : NO_MUSIC
    },
  }
}

export type MusicPicker = ReturnType<typeof createMusicPicker>

export const musicTags = (tracks: readonly BackgroundMusic[]): string[] =>
  [...new Set(tracks.flatMap(({ tags }) => tags))].sort()

export const visibleMusic = ({ tracks, tag }: MusicPickerState): readonly BackgroundMusic[] =>
  tag === undefined ? tracks : tracks.filter(({ tags }) => tags.includes(tag))

/** "03:05" */
export function formatPlace(seconds: number): string {
  const whole = Math.trunc(seconds)
  const digits = (number: number) => String(number % 60).padStart(2, '0')
  return `${digits(Math.trunc(whole / 60))}:${digits(whole)}`
}
