/*
 * Shows a call in the style of a phone and passes taps on to the `Call`. The page itself reads
 * only `call.state`; the voice card and the line under the name also follow `call.time`, in
 * components of their own, so that the ticking time renders just these. Buying voice time leads to
 * the shop and then back into the call through `returnFromShop`.
 */
import { useHolder } from '@/core/holders'
import { router } from '@/core/router'
import { haptic } from '@/platform/phone'
import { showCallKeypad } from '@/shared/phoneContacts'
import { AiDisclosureLine } from '@/ui/aiMarks'
import { IconButton, Tappable, TextButton } from '@/ui/buttons'
import { Icon, type IconName } from '@/ui/Icon'
import type { Call } from '../call'
import { formatCallTime, isOver } from '../phases'
import { CallPortrait } from './CallPortrait'
import type { CallLayoutProps } from './ChatCallLayout'
import styles from './PhoneCallLayout.module.css'

/** The layout of calls in the simulated phone. */
export function PhoneCallLayout(props: CallLayoutProps & { phoneNumber: string }) {
  const { call, agentName, avatarUrl, phoneNumber, onReport } = props
  // `isVoiceUsedUp` is checked before the error phase, so the shop button takes the place of the
  // reconnect button when both apply. Muting is disabled once the call has ended or failed, but
  // the keypad and the speaker stay usable.
  const { phase, errorDetail, isMuted, isSpeakerOn, isVoiceUsedUp } = useHolder(call.state)
  return (
    <main className={styles.page} data-testid="call" data-phase={phase}>
      <header className={styles.bar}>
        <Icon name="call" size={18} />
        <span>电话</span>
        <VoiceCard call={call} />
        <IconButton icon="flag_outlined" size={20} label="举报" testId="ai-call-report" onTap={onReport} />
      </header>
      <AiDisclosureLine
        text="对方是 AI · 内容由人工智能生成"
        ground="rgb(255 255 255 / 7%)"
        testId="ai-call-disclosure"
      />
      <div className={styles.partner}>
        <CallPortrait name={agentName} avatarUrl={avatarUrl} size={112} compactSize={88} ground="#4d625f" />
        <h1>{agentName.trim() || '未知联系人'}</h1>
        {phoneNumber && <p className={styles.number}>{phoneNumber}</p>}
        <CallLine call={call} />
        {errorDetail && <p className={styles.notice}>{errorDetail}</p>}
        {isVoiceUsedUp ? (
          <TextButton
            label="购买语音卡"
            icon="credit_card"
            filled
            onTap={() => void router.push('/store').then(call.returnFromShop)}
          />
        ) : (
          phase === 'error' && <IconButton icon="refresh" label="重新连接" onTap={call.retry} />
        )}
      </div>
      <div className={styles.controls}>
        <CallControlButton
          icon={isMuted ? 'mic_off' : 'mic'}
          label="静音"
          isOn={isMuted}
          onTap={isOver(phase) ? undefined : call.toggleMute}
        />
        <CallControlButton icon="dialpad" label="键盘" onTap={() => void showCallKeypad()} />
        <CallControlButton
          icon={isSpeakerOn ? 'volume_up' : 'volume_down'}
          label="免提"
          isOn={isSpeakerOn}
          onTap={() => void call.toggleSpeaker()}
        />
      </div>
      <Tappable
        className={styles.hangUp}
        label="挂断"
        testId="hang-up"
        onTap={() => {
          haptic('medium')
          call.hangUp()
        }}
      >
        <Icon name="call_end" size={34} />
      </Tappable>
    </main>
  )
}

function VoiceCard({ call }: { call: Call }) {
  // An unknown rest is shown as '--:--', so the card keeps its place before the first value
  // arrives.
  const { remaining } = useHolder(call.time)
  return <small>语音卡 {formatCallTime(remaining)}</small>
}

function CallLine({ call }: { call: Call }) {
  const { phase, errorDetail, clock } = useHolder(call.state)
  const { elapsed } = useHolder(call.time)
  // An empty string means that the time is shown instead, hence `??` here and `||` below. With a
  // running clock and 65 seconds, a 'listening' call shows '01:05'; before the clock runs, it
  // shows the connecting text. As the key is `words` and not the time, the paragraph stays the
  // same element while the seconds count and is replaced only when the wording changes.
  const words = { ended: '通话已结束', error: '通话异常' }[phase as string] ?? (clock === 'runs' ? '' : '正在接通...')
  return (
    <p key={words} className={styles.line} role="status" data-failed={errorDetail ? '' : undefined}>
      {words || formatCallTime(elapsed)}
    </p>
  )
}

interface CallControlButtonProps {
  icon: IconName
  label: string
  isOn?: boolean
  /**
   * Undefined disables the button, so the condition for using a control is given here and not in a
   * second property.
   */
  onTap: (() => void) | undefined
}

/**
 * A native button, so `onTap` receives React's click event as its argument. A handler that is
 * passed directly, such as `call.toggleMute`, must not take its first parameter for something
 * else.
 */
const CallControlButton = ({ icon, label, isOn = false, onTap }: CallControlButtonProps) => (
  <button type="button" className={styles.control} aria-pressed={isOn} disabled={!onTap} onClick={onTap}>
    <i>
      <Icon name={icon} size={26} />
    </i>
    {label}
  </button>
)
