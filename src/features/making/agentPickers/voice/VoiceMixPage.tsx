/*
 * Creates one mixer per page and shares it between the voice list and the mixing panel, so a voice
 * ticked in the list appears in the panel at once, and one removed there loses its tick. The list
 * reads the library and the chosen weights from the mixer's state, and the playing row from its
 * sample sound.
 */
import { useHolder } from '@/core/holders'
import { router, useBackGuard, usePageHolder } from '@/core/router'
import { NO_VOICE, type VoiceMixSettings } from '@/shared/records/voiceMix'
import { ActionButton, IconButton } from '@/ui/buttons'
import { EqualizerBars } from '@/ui/EqualizerBars'
import { Icon } from '@/ui/Icon'
import { LoadErrorView, LoadingView } from '@/ui/states'
import type { VoiceOption } from '../api'
import { confirmLeaving } from '../confirmLeaving'
import { MixingPanel } from './MixingPanel'
import styles from './VoiceMixPage.module.css'
import { voiceInitial, voiceTint } from './voiceLook'
import { createVoiceMixer, MOST_VOICES, type VoiceMixer } from './voiceMixer'

export default function VoiceMixPage({ selection }: { selection: VoiceMixSettings | undefined }) {
  // Creating the mixer also starts loading the library. The settings given here are the ones that
  // isChanged compares with later.
  const mixer = usePageHolder((page) => createVoiceMixer(page, selection ?? NO_VOICE))
  const count = useHolder(mixer.state, ({ weights }) => weights.length)
  // An unchanged mix may be left without a question. The comparison includes the order of the
  // voices: removing the first of two voices with weight 50 and adding it again puts it last,
  // which counts as a change.
  useBackGuard(() => !mixer.isChanged() || confirmLeaving('完成'))
  return (
    <div className={styles.page} data-testid="voice-page">
      <header className={styles.header}>
        <IconButton icon="arrow_back" size={20} label="返回" onTap={() => void router.back()} />
        <div className={styles.title}>
          <h1>语音设置</h1>
          <p>选择并混合最多 {MOST_VOICES} 个音色</p>
        </div>
        {count > 0 && (
          <span className={styles.badge} data-testid="badge">
            {count} / {MOST_VOICES}
          </span>
        )}
      </header>
      <VoiceLibrary mixer={mixer} />
      <MixingPanel mixer={mixer} />
    </div>
  )
}

/**
 * A retry sets loading again, so the spinner replaces the error until the answer arrives.
 */
function VoiceLibrary({ mixer }: { mixer: VoiceMixer }) {
  const { voices, loading, errorText } = useHolder(mixer.state)
  if (loading) return <LoadingView label="正在加载音色库..." />
  // A failed trial uses the same error text. The check for an empty library keeps the list on
  // screen in that case, and the panel shows the message.
  if (errorText && voices.length === 0)
    return (
      <div className={styles.library}>
        <LoadErrorView title={errorText} onRetry={() => void mixer.loadLibrary()} />
      </div>
    )
  return (
    <ul className={styles.library}>
      {voices.map((voice) => (
        <VoiceRow key={voice.voiceId} voice={voice} mixer={mixer} />
      ))}
    </ul>
  )
}

function VoiceRow({ voice, mixer }: { voice: VoiceOption; mixer: VoiceMixer }) {
  const { voiceId, name, sampleUrl } = voice
  const isChosen = useHolder(mixer.state, ({ weights }) => weights.some((one) => one.voiceId === voiceId))
  // At the limit only the voices that aren't chosen are disabled. With 4 of 4 chosen, a tick can
  // still be taken away to make room.
  const isFull = useHolder(mixer.state, ({ weights }) => weights.length >= MOST_VOICES)
  // The rows share one sample player, so each compares the player's address with its own to find
  // out whether it is the one that plays.
  const isPlaying = useHolder(mixer.sampleSound, ({ address, phase }) => address === sampleUrl && phase !== 'idle')
  return (
    <li className={styles.voice} style={voiceTint(voiceId)} data-chosen={isChosen}>
      <span className={styles.avatar}>{isPlaying ? <EqualizerBars /> : voiceInitial(name)}</span>
      <span className={styles.words}>
        <b>{name}</b>
        <small>{voiceId}</small>
      </span>
      <ActionButton
        label={isPlaying ? `停止 ${name}` : `试听 ${name}`}
        className={isPlaying ? `${styles.play} ${styles.playing}` : styles.play}
        onTap={() => void mixer.toggleSample(voice)}
      >
        <Icon name={isPlaying ? 'stop' : 'play_arrow'} size={20} />
      </ActionButton>
      <button
        type="button"
        aria-pressed={isChosen}
        aria-label={`选择 ${name}`}
        className={styles.check}
        disabled={isFull && !isChosen}
        onClick={() => mixer.toggle(voiceId)}
      >
        {isChosen && <Icon name="check" size={16} />}
      </button>
    </li>
  )
}
