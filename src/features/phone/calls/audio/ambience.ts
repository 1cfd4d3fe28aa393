import { createSoundPlayer } from '@/core/media/soundPlayer'
import type { Page } from '@/core/router'
import { assetUrl } from '@/ui/assetUrl'

const TRACKS = ['light_rain', 'summer_crickets', 'campfire_wind', 'river_birds', 'soft_wind']

/** Never the same one twice in a row. */
let lastTrack = ''

export interface Ambience {
  start(): void
  /** While the user speaks the microphone must not hear it. */
  setMuted(isMuted: boolean): void
  setSpeaker(isOn: boolean): void
  stop(): void
}

/** What is heard on the agent's side while it talks, so that the line doesn't sound dead. */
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
      // the call does without it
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
