import { createSoundPlayer } from '@/core/media/soundPlayer'
import type { Page } from '@/core/router'
import { assetUrl } from '@/ui/assetUrl'

const TRACKS = ['light_rain', 'summer_crickets', 'campfire_wind', 'river_birds', 'soft_wind']

/** Remembered, so that the same track isn't played twice in a row. */
let lastTrack = ''

export interface Ambience {
  start(): void
  /** Mute it during the user's turn, or the microphone would record it. */
  setMuted(isMuted: boolean): void
  setSpeaker(isOn: boolean): void
  stop(): void
}

/** Quiet background sounds while the agent is speaking, so that the line doesn't seem dead. */
export function createAmbience(page: Pick<Page, 'alive' | 'onClose'>): Ambience {
  const player = createSoundPlayer(page, { kind: 'effect', loop: true, volume: 0, playsBehind: true })
  let isStarted = false
  let isMuted = true
  let isLoud = false
  const volume = () => (isMuted ? 0 : isLoud ? 0.18 : 0.24)
  const apply = () => player.setVolume(volume())
  return {
    start() {
      if (isStarted) return
      isStarted = true
      const others = TRACKS.filter((track) => track !== lastTrack)
      lastTrack = others[Math.floor(Math.random() * others.length)] ?? ''
      const address = assetUrl(`assets/audio/licensed/phone_ambience/phone_ambience_${lastTrack}.mp3`) ?? ''
      const tell = () =>
        console.debug(`Phone ambience started: track=${lastTrack} speaker=${isLoud} volume=${volume().toFixed(2)}`)
      // the call works without it
      player.play(address).then(tell, (error) => {
        isStarted = false
        console.debug('Phone ambience playback failed:', error)
      })
    },
    setMuted(value) {
      isMuted = value
      apply()
    },
    setSpeaker(value) {
      isLoud = value
      apply()
    },
    stop() {
      isStarted = false
      player.stop()
    },
  }
}
