/*
 * Draws the controls below the voice list and keeps no copy of the mix: values are read from the
 * mixer's state, and changes go back through its methods, which makes the panel render again.
 * Weights and pitch are rounded before they reach the mixer, while the speed is passed on as it
 * is. The trial button follows both the mixer's state and its trial sound, and the done button
 * closes the page with the mixer's result.
 */
import { useHolder } from '@/core/holders'
import { usePage } from '@/core/router'
import { ActionButton, IconButton } from '@/ui/buttons'
import { Slider } from '@/ui/form/Slider'
import { Icon, type IconName } from '@/ui/Icon'
import { Spinner } from '@/ui/Spinner'
import styles from './VoiceMixPage.module.css'
import { voiceInitial, voiceTint } from './voiceLook'
import type { VoiceMixer } from './voiceMixer'

/** The selected voices with their weights, the speed and pitch of the mix, and a button to hear it. */
export function MixingPanel({ mixer }: { mixer: VoiceMixer }) {
  const page = usePage()
  const { weights, voices, speed, pitch, errorText } = useHolder(mixer.state)
  // Falls back to the id, because the settings given to the mixer can already hold weights while
  // the library is still loading or has failed to load.
  const nameOf = (id: string) => voices.find(({ voiceId }) => voiceId === id)?.name ?? id
  return (
    <footer className={styles.panel}>
      <header className={styles.panelHead}>
        <h2>混音调节</h2>
        {errorText && (
          <span className={styles.error} data-testid="err">
            {errorText}
          </span>
        )}
      </header>
      {weights.length === 0 ? (
        <p className={styles.none}>请先从上方选择要混合的音色</p>
      ) : (
        <ul className={styles.weights}>
          {weights.map(({ voiceId, weight }) => (
            <li key={voiceId} style={voiceTint(voiceId)}>
              <div className={styles.weightHead}>
                <span className={styles.smallAvatar}>{voiceInitial(nameOf(voiceId))}</span>
                <b className={styles.weightName}>{nameOf(voiceId)}</b>
                <span className={styles.weight}>{weight}</span>
                <IconButton
                  icon="close"
                  size={16}
                  label={`移除 ${nameOf(voiceId)}`}
                  onTap={() => mixer.remove(voiceId)}
                />
              </div>
              <Slider
                value={weight}
                min={1}
                max={100}
                label={`${nameOf(voiceId)} 的比重`}
                onChange={(value) => mixer.setWeight(voiceId, Math.round(value))}
              />
            </li>
          ))}
        </ul>
      )}
      <SliderRow icon="speed" label="语速" value={speed} min={0.5} max={2} text={`${speed.toFixed(1)}×`}>
        {mixer.setSpeed}
      </SliderRow>
      <SliderRow icon="tune" label="音调" value={pitch} min={-12} max={12} text={pitch > 0 ? `+${pitch}` : `${pitch}`}>
        {(value) => mixer.setPitch(Math.round(value))}
      </SliderRow>
      <div className={styles.buttons}>
        <TrialButton mixer={mixer} />
        <ActionButton label="完成" className={styles.done} onTap={() => page.close(mixer.result())}>
          <Icon name="check" size={18} />
          <span>完成</span>
        </ActionButton>
      </div>
    </footer>
  )
}

interface SliderRowProps {
  icon: IconName
  label: string
  value: number
  min: number
  max: number
  text: string
  /** called with the new value */
  children: (value: number) => void
}

/**
 * The label is shown as text and also passed on to the slider with the value and the range. The
 * child is a function, not an element: it becomes the slider's change handler.
 */
const SliderRow = ({ icon, text, children, ...slider }: SliderRowProps) => (
  <div className={styles.sliderRow}>
    <Icon name={icon} size={16} />
    <span>{slider.label}</span>
    <Slider {...slider} onChange={children} />
    <output>{text}</output>
  </div>
)

function TrialButton({ mixer }: { mixer: VoiceMixer }) {
  const isGenerating = useHolder(mixer.state, ({ generating }) => generating)
  // With no weights left the button can't be tapped, so it couldn't stop a running trial either.
  // That is why the mixer stops the trial itself when the last voice is removed.
  const canPlay = useHolder(mixer.state, ({ weights }) => weights.length > 0)
  // Each phase but idle counts as playing. The mixer's toggleTrial makes the same test, so the
  // button says "stop" exactly when a tap would stop the sound.
  const isPlaying = useHolder(mixer.trialSound, ({ phase }) => phase !== 'idle')
  // Generating is checked first, as the button ignores taps during that time.
  const label = isGenerating ? '生成中...' : isPlaying ? '停止试听' : '试听'
  return (
    <ActionButton
      label={label}
      className={styles.trial}
      onTap={canPlay && !isGenerating ? () => void mixer.toggleTrial() : undefined}
    >
      {isGenerating ? (
        <Spinner size={16} color="currentColor" />
      ) : (
        <Icon name={isPlaying ? 'stop' : 'play_arrow'} size={18} />
      )}
      <span>{label}</span>
    </ActionButton>
  )
}
