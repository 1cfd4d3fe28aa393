import { stateHolder, type Watchable } from '@/core/holders'
import { createSoundPlayer, type SoundOptions } from '@/core/media/soundPlayer'
import type { Page } from '@/core/router'
import type { VoiceMixSettings, VoiceWeight } from '@/shared/records/voiceMix'
import { fetchVoices, requestVoiceTrial, type VoiceOption } from '../api'

export const MOST_VOICES = 4
const FIRST_WEIGHT = 50

export interface VoiceMixState extends VoiceMixSettings {
  /** All voices that the service offers. */
  readonly voices: readonly VoiceOption[]
  readonly loading: boolean
  /** A sound with the mixed voice is being generated. */
  readonly generating: boolean
  readonly errorText: string | undefined
}

/** Settings with the same signature sound the same. */
export const mixSignature = ({ weights, speed, pitch }: VoiceMixSettings): string =>
  `${weights.map(({ voiceId, weight }) => `${voiceId}:${weight}`).join(',')}|${speed.toFixed(2)}|${pitch}`

/** Lets the author mix the voice of an agent and listen to it. */
export function createVoiceMixer(
  page: Pick<Page, 'alive' | 'onClose'>,
  given: VoiceMixSettings,
  tools?: SoundOptions['tools'],
) {
  const sample = createSoundPlayer(page, { kind: 'voice', tools })
  const trial = createSoundPlayer(page, { kind: 'voice', tools })
  const state = stateHolder<VoiceMixState>({
    ...given,
    voices: [],
    loading: true,
    generating: false,
    errorText: undefined,
  })
  let made: { signature: string; address: string } | undefined

  async function loadLibrary() {
    state.patch({ loading: true, errorText: undefined })
    try {
      state.patch({ voices: await fetchVoices(), loading: false })
    } catch {
      state.patch({ loading: false, errorText: '网络错误，请重试' })
    }
  }
  void loadLibrary()

  const setWeights = (change: (weights: readonly VoiceWeight[]) => readonly VoiceWeight[]) =>
    state.set((old) => ({ ...old, weights: change(old.weights) }))
  function remove(id: string) {
    setWeights((all) => all.filter(({ voiceId }) => voiceId !== id))
    // without voices, the button that stops the trial is disabled
    if (state.get().weights.length === 0) trial.stop()
  }

  return {
    state: state as Watchable<VoiceMixState>,
    sampleSound: sample.state,
    trialSound: trial.state,
    loadLibrary,
    remove,
    toggle(voiceId: string) {
      const { weights: all } = state.get()
      if (all.some((one) => one.voiceId === voiceId)) remove(voiceId)
      else if (all.length < MOST_VOICES) setWeights(() => [...all, { voiceId, weight: FIRST_WEIGHT }])
    },
    setWeight: (voiceId: string, weight: number) =>
      setWeights((all) => all.map((one) => (one.voiceId === voiceId ? { voiceId, weight } : one))),
    setSpeed: (value: number) => state.patch({ speed: value }),
    setPitch: (value: number) => state.patch({ pitch: value }),

    /** Plays or stops the recording of one voice. If it can't be played, its button returns to "play". */
    toggleSample: ({ sampleUrl }: VoiceOption) => sample.toggle(sampleUrl).catch(() => false),

    /** Plays or stops the mixed voice. A sound is only generated if the settings have changed. */
    async toggleTrial() {
      if (trial.state.get().phase !== 'idle') return trial.stop()
      const asked = state.get()
      if (asked.generating || asked.weights.length === 0) return
      const signature = mixSignature(asked)
      const isNew = made?.signature !== signature
      try {
        if (isNew) {
          state.patch({ generating: true, errorText: undefined })
          made = { signature, address: await requestVoiceTrial(asked) }
          state.patch({ generating: false })
        }
        if (made && state.get().weights.length > 0) await trial.play(made.address)
      } catch {
        // the next attempt generates the sound again
        made = undefined
        state.patch({ generating: false, errorText: '试听请求出错' })
      }
    },
    isChanged: () => mixSignature(state.get()) !== mixSignature(given),
    result(): VoiceMixSettings {
      const now = state.get()
      return { weights: now.weights, speed: now.speed, pitch: now.pitch }
    },
  }
}

export type VoiceMixer = ReturnType<typeof createVoiceMixer>
