/*
 * Shows a call in the style of a chat app and passes taps on to the `Call`. The layout and its
 * controls read `call.state`, while the times read `call.time` separately, so a tick of the clock
 * doesn't render the whole page. Phases decide which controls act: an undefined `onTap` marks one
 * that has nothing to do at the moment.
 */
import { useHolder } from '@/core/holders'
import { router } from '@/core/router'
import { AiDisclosureLine } from '@/ui/aiMarks'
import { IconButton, Tappable, TextButton } from '@/ui/buttons'
import { Icon, type IconName } from '@/ui/Icon'
import type { Call } from '../call'
import { type CallPhase, formatCallTime, isOver, PHASE_LABELS } from '../phases'
import { CallPortrait } from './CallPortrait'
import { CallTranscriptList } from './CallTranscriptList'
import styles from './ChatCallLayout.module.css'
import { VoiceLevelMeter } from './VoiceLevelMeter'

export interface CallLayoutProps {
  call: Call
  agentName: string
  avatarUrl: string
  onReport: () => void
}

/**
 * The status text is also the key of its paragraph, so React replaces the element whenever the
 * text changes. Methods such as `call.returnFromShop` are handed over without their object and so
 * must work without `this`.
 */
export function ChatCallLayout({ call, agentName, avatarUrl, onReport }: CallLayoutProps) {
  const { phase, status, liveText, errorDetail, isVoiceUsedUp } = useHolder(call.state)
  // Either side's speech animates the portrait, whereas the level meter follows the user only:
  // 'speaking' affects just the portrait, 'listening' just the meter, and 'hearingSpeech' both.
  const isLive = phase === 'speaking' || phase === 'hearingSpeech'
  return (
    <main className={styles.page} data-testid="call" data-phase={phase}>
      <header className={styles.bar}>
        <IconButton icon="keyboard_arrow_down" size={28} label="挂断并返回" onTap={() => call.hangUp()} />
        <div>
          <h1>语音通话</h1>
          <CallTimes call={call} />
        </div>
        <Tappable className={styles.report} testId="ai-call-report" onTap={onReport}>
          <Icon name="flag_outlined" size={15} />
          举报
        </Tappable>
      </header>
      <AiDisclosureLine text="对方是 AI · 内容由人工智能生成" testId="ai-call-disclosure" />
      <div className={styles.middle}>
        <CallPortrait
          name={agentName}
          avatarUrl={avatarUrl}
          size={128}
          compactSize={84}
          ground="linear-gradient(135deg, #07c160, #6378ff)"
          isLive={isLive}
          pulses
        />
        <h2>{agentName}</h2>
        <p key={status} className={styles.status} role="status" data-failed={phase === 'error' ? '' : undefined}>
          {status}
        </p>
        <VoiceLevelMeter level={call.level} isListening={phase === 'listening' || phase === 'hearingSpeech'} />
        {liveText && <p className={styles.live}>{liveText}</p>}
        {errorDetail && <p className={styles.detail}>{errorDetail}</p>}
        {isVoiceUsedUp && (
          <TextButton label="购买语音卡" filled onTap={() => void router.push('/store').then(call.returnFromShop)} />
        )}
        <CallTranscriptList
          lines={call.transcript}
          agentName={agentName}
          isOpen={phase !== 'paused' && !isOver(phase)}
        />
      </div>
      <CallControls call={call} />
    </main>
  )
}

/** A component of its own, because it is rendered every second. */
function CallTimes({ call }: { call: Call }) {
  // Either value may be undefined and is then shown as '--:--'; 309 seconds become '05:09'.
  const { elapsed, remaining } = useHolder(call.time)
  return (
    <p>
      已通话 {formatCallTime(elapsed)}
      {'  ·  '}剩余 {formatCallTime(remaining)}
    </p>
  )
}

/**
 * Only the phases in which a tap on the phase button does something have an icon of their own. The
 * others fall back to 'graphic_eq'.
 */
const PHASE_ICONS: Partial<Record<CallPhase, IconName>> = { error: 'refresh', paused: 'mic' }

function CallControls({ call }: { call: Call }) {
  const { phase, isMuted, canReplay } = useHolder(call.state)
  // 'ended' is left out on purpose of the tap: the button then only shows its label. When paused,
  // a tap toggles the mute, and after an error it retries. Replay is offered only while listening,
  // so it can't start in the middle of a reply or while speech is being recognised.
  const isStopped = phase === 'error' || phase === 'paused'
  return (
    <footer className={styles.controls}>
      <Tappable
        className={styles.phase}
        testId="call-phase"
        onTap={isStopped ? () => (phase === 'paused' ? call.toggleMute() : call.retry()) : undefined}
      >
        <Icon name={PHASE_ICONS[phase] ?? 'graphic_eq'} size={20} />
        {PHASE_LABELS[phase]}
      </Tappable>
      <div className={styles.row}>
        <RoundControl
          icon={isMuted ? 'mic_off' : 'mic_none'}
          label={isMuted ? '恢复监听' : '静音'}
          isOn={isMuted}
          onTap={isOver(phase) ? undefined : call.toggleMute}
        />
        <RoundControl icon="replay" label="重播" onTap={canReplay && phase === 'listening' ? call.replay : undefined} />
        <RoundControl icon="call_end" label="挂断" isRed onTap={() => call.hangUp()} />
      </div>
    </footer>
  )
}

interface RoundControlProps {
  icon: IconName
  label: string
  isOn?: boolean
  isRed?: boolean
  /**
   * May be undefined but not left out, so each use has to say when its control does nothing.
   */
  onTap: (() => void) | undefined
}

const RoundControl = ({ icon, label, isOn, isRed, onTap }: RoundControlProps) => (
  <Tappable className={styles.control} label={label} onTap={onTap}>
    <i data-on={isOn ? '' : undefined} data-red={isRed ? '' : undefined}>
      <Icon name={icon} size={24} />
    </i>
    {label}
  </Tappable>
)
