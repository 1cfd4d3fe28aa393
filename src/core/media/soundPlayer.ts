import { isAppResumed, onAppLifecycle } from '../appLife'
import { stateHolder, type Watchable } from '../holders'
import type { Page } from '../router'
import { resolveMediaUrl } from './addresses'
import { AudioCache, cachedMediaFile } from './cachedMediaFile'

export interface SoundState {
  /** The address given to `play`; empty when nothing plays or loads. */
  readonly address: string
  readonly phase: 'idle' | 'loading' | 'playing' | 'paused'
  /** Seconds. The length is 0 until it is known. */
  readonly position: number
  readonly length: number
}

export interface SoundPlayer {
  readonly state: Watchable<SoundState>
  /**
   * Plays from the start. Resolves to false when something else was chosen before this sound began, and rejects when it
   * can't be played. If the browser demands a tap first, the sound begins with the next tap. `volume` applies to this
   * sound only.
   */
  play(address: string, volume?: number): Promise<boolean>
  pause(): void
  resume(): void
  stop(): void
  /** For a tap on a sound: plays it or, if it is already playing, stops a voice and pauses or resumes music. */
  toggle(address: string): Promise<boolean>
  /** From 0 to 1. */
  seek(share: number): void
  /** From 0 to 1, for what plays now and for what follows. */
  setVolume(volume: number): void
}

export interface SoundOptions {
  /**
   * In the whole app only one voice and one piece of music play at a time: the latest. Effects play over everything.
   */
  readonly kind: 'voice' | 'music' | 'effect'
  readonly loop?: boolean
  /** From 0 to 1. */
  readonly volume?: number
  /** Goes on while another app is in front, as a call does. */
  readonly playsBehind?: boolean
  readonly tools?: { makeElement(): HTMLAudioElement; findFile(address: string): Promise<string | undefined> }
}

const NOTHING: SoundState = { address: '', phase: 'idle', position: 0, length: 0 }

const TOOLS: NonNullable<SoundOptions['tools']> = {
  makeElement: () => new Audio(),
  findFile: (address) => cachedMediaFile(AudioCache, address),
}

const latest = new Map<SoundOptions['kind'], SoundPlayer>()

/** For situations in which nothing else may play, such as a call. */
export function silenceSounds(): void {
  for (const player of [...latest.values()]) player.stop()
}

/** A player that ends with its page and rests while the app is not in front. */
export function createSoundPlayer(page: Pick<Page, 'alive' | 'onClose'>, options: SoundOptions): SoundPlayer {
  const { kind, loop = false, playsBehind = false, tools = TOOLS } = options
  const state = stateHolder(NOTHING)
  let element: HTMLAudioElement | undefined
  let usualVolume = options.volume ?? 1
  /** Rises with every `play` and `stop`, so that a file that loads too late is recognized. */
  let choice = 0
  let isHeldByApp = false
  let dropWait = () => {}

  function openElement(): HTMLAudioElement {
    if (element) return element
    const made = tools.makeElement()
    Object.assign(made, { loop, preload: 'auto' })
    const readLength = () => state.patch({ length: Number.isFinite(made.duration) ? made.duration : 0 })
    made.addEventListener('durationchange', readLength)
    made.addEventListener('timeupdate', () => {
      if (state.get().phase === 'playing') state.patch({ position: made.currentTime })
    })
    // "ended" may arrive when the next sound is already loading
    made.addEventListener('ended', () => state.get().phase !== 'loading' && stop())
    // a phone call or the headset's button pauses it, too
    made.addEventListener('pause', () => {
      if (state.get().phase === 'playing' && !made.ended && !isHeldByApp) state.patch({ phase: 'paused' })
    })
    made.addEventListener('play', () => {
      if (state.get().phase === 'paused') state.patch({ phase: 'playing' })
    })
    element = made
    return made
  }

  /** iPhones leave the volume to their buttons, but can be muted. */
  const applyVolume = (volume: number) => element && Object.assign(element, { volume, muted: volume === 0 })

  /**
   * iPhones only play an element later if it was loaded during a tap, and a voice may arrive long after the tap that
   * asked for it.
   */
  const unlock = () => {
    if (!element) openElement().load()
  }
  globalThis.document?.addEventListener('click', unlock, { capture: true, once: true })

  function waitForTap(mine: number) {
    const goOn = () => {
      dropWait()
      if (mine === choice) self.resume()
    }
    dropWait()
    document.addEventListener('click', goOn, { capture: true })
    dropWait = () => document.removeEventListener('click', goOn, { capture: true })
  }

  /** Resolves to false when something else was chosen meanwhile. */
  async function begin(mine: number): Promise<boolean> {
    const sound = openElement()
    if (!isAppResumed() && !playsBehind) {
      isHeldByApp = true
      state.patch({ phase: 'playing' })
      return true
    }
    try {
      await sound.play()
    } catch (error) {
      if (mine !== choice) return false
      const { name } = error as Error
      // paused while it was still beginning
      if (name === 'AbortError') return true
      if (name !== 'NotAllowedError') throw error
      state.patch({ phase: 'paused' })
      waitForTap(mine)
      return true
    }
    if (mine !== choice) return false
    state.patch({ phase: 'playing' })
    return true
  }

  function stop() {
    choice++
    isHeldByApp = false
    dropWait()
    state.set(NOTHING)
    element?.pause()
    if (latest.get(kind) === self) latest.delete(kind)
  }

  const self: SoundPlayer = {
    state,
    stop,
    async play(address, volume) {
      stop()
      if (!page.alive) return false
      const mine = choice
      if (kind !== 'effect') {
        latest.get(kind)?.stop()
        latest.set(kind, self)
      }
      state.set({ ...NOTHING, address, phase: 'loading' })
      try {
        const url = resolveMediaUrl(address)
        if (!url) throw new Error('a sound without an address')
        const source = (await tools.findFile(url)) ?? url
        if (mine !== choice) return false
        const sound = openElement()
        sound.src = source
        sound.currentTime = 0
        applyVolume(volume ?? usualVolume)
        return await begin(mine)
      } catch (error) {
        if (mine !== choice) return false
        stop()
        throw error
      }
    },
    pause() {
      if (state.get().phase !== 'playing') return
      isHeldByApp = false
      state.patch({ phase: 'paused' })
      element?.pause()
    },
    resume() {
      if (state.get().phase === 'paused') begin(choice).catch(stop)
    },
    async toggle(address) {
      const { address: current, phase } = state.get()
      if (current !== address || phase === 'idle') return self.play(address)
      if (phase === 'paused') self.resume()
      else if (phase === 'playing' && kind === 'music') self.pause()
      else if (phase === 'playing') stop()
      return true
    },
    seek(share) {
      const { length } = state.get()
      if (!element || length === 0) return
      element.currentTime = length * Math.min(Math.max(share, 0), 1)
      state.patch({ position: element.currentTime })
    },
    setVolume(volume) {
      usualVolume = volume
      applyVolume(volume)
    },
  }

  const unfollow = onAppLifecycle((app) => {
    if (app !== 'resumed') {
      if (playsBehind || state.get().phase !== 'playing' || isHeldByApp) return
      isHeldByApp = true
      element?.pause()
    } else if (isHeldByApp) {
      isHeldByApp = false
      begin(choice).catch(stop)
    }
  })
  page.onClose(() => {
    unfollow()
    globalThis.document?.removeEventListener('click', unlock, { capture: true })
    stop()
    // releases the file
    element?.removeAttribute('src')
  })
  return self
}
