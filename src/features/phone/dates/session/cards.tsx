/*
 * Renders the cards that a date shows while there is no conversation: waiting for the agent's
 * answer, ready to depart, preparing the scene, or ended without taking place. They share one
 * frame, take what they show from the props and keep no state. Choosing the card that fits the
 * status is left to the caller, and the buttons only pass the tap on.
 */
import type { ReactNode } from 'react'
import { PrimaryButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { DateAvatar } from '../look/pieces'
import { formatTripTime, weatherText } from '../records/home'
import type { DateExperience, DateSession } from '../records/session'
import styles from './cards.module.css'

interface CardProps {
  children: ReactNode
  testId: string
  /** The user is waiting for something, so screen readers announce the card. */
  isWaiting?: boolean
}

/**
 * Without `isWaiting` the role is undefined, so React leaves the attribute out and the card isn't
 * announced as a status.
 */
const Card = ({ children, testId, isWaiting }: CardProps) => (
  <div className={styles.room}>
    <section className={styles.card} role={isWaiting ? 'status' : undefined} data-testid={testId}>
      {children}
    </section>
  </div>
)

export const InvitationWaitCard = ({ date }: { date: DateSession }) => (
  <Card testId="date-waiting" isWaiting>
    <span className={styles.ring}>
      <DateAvatar src={date.agentAvatarUrl} size={64} />
    </span>
    <h2>等待 {date.agentName} 回应</h2>
    <p>{date.invitationNote ? `“${date.invitationNote}”` : '邀请已经送达'}</p>
  </Card>
)

interface TripReadyCardProps {
  date: DateSession
  /**
   * While this is undefined, the card only lacks the line with time and weather. Departing stays
   * possible.
   */
  scene: DateExperience | undefined
  onDepart: () => void
}

export function TripReadyCard({ date, scene, onDepart }: TripReadyCardProps) {
  // Events are in order of time, so the search from the end finds the latest failure. If the
  // second and the fourth event failed, the dialogue of the fourth is shown. Without a failure, or
  // if its dialogue is empty, there is no warning.
  const warning = date.events.findLast(({ status }) => status === 'FAILED')?.dialogue
  return (
    <Card testId="date-ready">
      <DateAvatar src={date.agentAvatarUrl} size={66} />
      <h2>{date.agentName}</h2>
      <blockquote className={styles.reply}>{date.invitationReply || '好，一起去。'}</blockquote>
      {scene?.scheduledTime && (
        <p className={styles.time}>
          <Icon name="schedule" size={16} color="var(--gold)" />
          {formatTripTime(scene.scheduledTime)} · {weatherText(scene.weather)}
          {scene.isAgents && <small>对方邀约</small>}
        </p>
      )}
      {warning && (
        <p className={styles.warning}>
          <Icon name="error_outline" size={16} />
          {warning}
        </p>
      )}
      <PrimaryButton
        label={`出发 · ${date.energyCost} 能量`}
        icon="directions_walk"
        glow={false}
        color="var(--mint)"
        testId="depart"
        onTap={onDepart}
      />
    </Card>
  )
}

/** Explains why the date didn't take place. */
function tellEnding({ status, agentName, invitationReply, isCharged }: DateSession): [title: string, words: string] {
  // This case doesn't look at `isCharged`, whereas the next one only promises that nothing was
  // charged if the date says so.
  if (status === 'ABANDONED') return ['行程已取消', `和 ${agentName} 的这段行程还没开始`]
  // the agent had accepted, so its reply wouldn't fit here
  if (status === 'FAILED') return ['这次没能成行', `场景没有生成出来${isCharged ? '' : '，没有扣费'}`]
  // Every other status ends here and is told as a refusal by the agent, so callers must only pass
  // dates that have ended without taking place.
  return [`${agentName} 没有赴约`, invitationReply || '这次先不去了。']
}

export function TripFailedCard({ date, onBack }: { date: DateSession; onBack: () => void }) {
  const [title, words] = tellEnding(date)
  return (
    <Card testId="date-failed">
      <DateAvatar src={date.agentAvatarUrl} size={62} />
      <h2>{title}</h2>
      <p>{words}</p>
      <PrimaryButton label="回到地图" icon="map" glow={false} onTap={onBack} />
    </Card>
  )
}

export const ScenePreparingCard = ({ date }: { date: DateSession }) => (
  <Card testId="date-preparing" isWaiting>
    <span className={styles.ring} data-large="">
      <Icon name="wb_twilight" size={44} color="var(--gold)" />
    </span>
    <h2>{date.locationName}正在亮起来</h2>
    <p>生成成功后才会完成扣费</p>
  </Card>
)
