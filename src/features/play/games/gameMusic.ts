import type { Watchable } from '@/core/holders'
import { createSoundPlayer, type SoundOptions } from '@/core/media/soundPlayer'
import type { Page } from '@/core/router'
import { stack } from '@/core/router/router'
import { assetUrl } from '@/ui/assetUrl'
import { createGameSwitch } from './gameSwitch'

export interface GameMusic {
  readonly isOn: Watchable<boolean>
  toggle(): void
  /** Turns the music off in some parts of a game, for example after its end. */
  setWanted(isWanted: boolean): void
}

interface GameMusicOptions extends Pick<SoundOptions, 'tools'> {
  /** A sound of the app, for example "audio/licensed/game_gomoku_calm.mp3". */
  readonly asset: string
  readonly preferenceKey: string
  readonly volume: number
}

/** Repeats the music until the page is closed, and pauses it while another page covers the game. */
export function createGameMusic(
  page: Pick<Page, 'alive' | 'onClose' | 'isCurrent'>,
  { asset, preferenceKey, volume, tools }: GameMusicOptions,
): GameMusic {
  const player = createSoundPlayer(page, { kind: 'music', loop: true, volume, tools })
  const { isOn, ready, toggle } = createGameSwitch(preferenceKey)
  let isRead = false
  let isWanted = true
  /** After a failure, the music is only tried again when the user turns it on. */
  let hasFailed = false

  function follow() {
    const { phase } = player.state.get()
    if (!isRead || !isOn.get() || !isWanted || !page.isCurrent()) {
      if (phase === 'loading') player.stop()
      else player.pause()
    } else if (phase === 'paused') player.resume()
    else if (phase === 'idle' && !hasFailed && page.alive) {
      player.play(assetUrl(asset) ?? '', volume).catch((error) => {
        hasFailed = true
        console.error('游戏背景音乐播放失败:', error)
      })
    }
  }

  page.onClose(stack.pages.watch(follow))
  void ready.then(() => {
    isRead = true
    follow()
  })
  return {
    isOn,
    toggle() {
      toggle()
      hasFailed = false
      follow()
    },
    setWanted(wanted) {
      isWanted = wanted
      follow()
    },
  }
}
