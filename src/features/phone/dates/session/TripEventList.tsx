/*
 * Shows the course of a date as a list of moments, followed by a memory card once the date is
 * finished. For each event, the list looks up the matching purchase and voice state and passes
 * them to a memoized card. The card stacks the purchase, the user's words, the scene and the
 * agent's part, leaving out what is empty. Voice playback belongs to the PaidVoice that is passed
 * in, which identifies recordings by event id.
 */
import { memo } from 'react'
import { useHolder } from '@/core/holders'
import type { PaidVoice } from '@/shared/paidVoice'
import { TalkList } from '@/shared/talk/TalkList'
import { ActionButton } from '@/ui/buttons'
import { TypingDots } from '@/ui/decorations/TypingDots'
import { Icon } from '@/ui/Icon'
import { AccentTile, DateAvatar } from '../look/pieces'
import {
  type DateEvent,
  type DateExperience,
  type DatePurchase,
  type DateSession,
  hasPendingEvent,
  isEventPending,
  momentsOf,
} from '../records/session'
import { sceneItemIcon } from './shopIcons'
import styles from './TripEventList.module.css'

interface TripEventListProps {
  date: DateSession
  scene: DateExperience | undefined
  voice: PaidVoice
}

/**
 * The voice state is reduced to two booleans for each row, so starting a recording changes the
 * props of the rows concerned and not of the whole list. If several purchases name the same event,
 * findLast shows the last one. Before the scene has loaded, no purchase cards appear.
 */
export function TripEventList({ date, scene, voice }: TripEventListProps) {
  const { busy, playing } = useHolder(voice.state)
  return (
    <TalkList
      rows={momentsOf(date)}
      label="行程"
      busy={hasPendingEvent(date)}
      className={styles.list}
      fromTop
      end={date.status === 'FINISHED' && <TripMemoryCard date={date} />}
    >
      {(event) => (
        <TripEventCard
          event={event}
          agentName={date.agentName}
          agentAvatarUrl={date.agentAvatarUrl}
          userName={date.userName}
          userAvatarUrl={date.userAvatarUrl}
          placeName={date.locationName}
          purchase={scene?.purchases.findLast(({ eventId }) => eventId === event.id)}
          isVoiceBusy={busy.has(event.id)}
          isHeard={playing === event.id}
          onVoice={voice.play}
        />
      )}
    </TalkList>
  )
}

/**
 * The names and pictures are passed as separate strings, which memo can compare by value, instead
 * of the whole date.
 */
type People = Pick<DateSession, 'agentName' | 'agentAvatarUrl' | 'userName' | 'userAvatarUrl'>

interface TripEventCardProps extends People {
  event: DateEvent
  placeName: string
  purchase: DatePurchase | undefined
  isVoiceBusy: boolean
  isHeard: boolean
  onVoice: (eventId: string) => Promise<void>
}

/**
 * memo compares props by identity, so voice.play is passed on directly. Wrapping it in a new
 * function for each row would render every card again whenever the list renders.
 */
const TripEventCard = memo(function TripEventCard(props: TripEventCardProps) {
  const { event, purchase, placeName, userName, userAvatarUrl } = props
  return (
    <article className={styles.event} data-testid="date-event">
      {purchase && <ScenePurchaseCard purchase={purchase} placeName={placeName} />}
      {event.userContent && (
        <div className={styles.user}>
          <div>
            <small>{userName}</small>
            <p>{event.userContent}</p>
          </div>
          <DateAvatar src={userAvatarUrl} size={36} />
        </div>
      )}
      {event.sceneText && <p className={styles.scene}>{event.sceneText}</p>}
      <AgentPart {...props} />
    </article>
  )
})

/**
 * The checks run in order: a pending event shows only typing dots, even if it already has text,
 * and a failed one shows only a message. Everything else, including an unknown status, shows the
 * action and the dialogue. The voice button belongs to the dialogue, so an event without dialogue
 * has none.
 */
function AgentPart({ event, agentName, agentAvatarUrl, isVoiceBusy, isHeard, onVoice }: TripEventCardProps) {
  const { status, dialogue, actionText, id } = event
  if (isEventPending(event))
    return (
      <div className={styles.agent} role="status" aria-label={`${agentName}正在回应`}>
        <DateAvatar src={agentAvatarUrl} size={36} />
        <span className={styles.writing}>
          <TypingDots />
        </span>
      </div>
    )
  // In a failed event the dialogue serves as the explanation, so it is shown without avatar or
  // voice button. The fixed text covers an empty one.
  if (status === 'FAILED') return <p className={styles.failure}>{dialogue || '这一刻没有继续下去'}</p>
  return (
    <>
      {actionText && <p className={styles.action}>{actionText}</p>}
      {dialogue && (
        <div className={styles.agent}>
          <DateAvatar src={agentAvatarUrl} size={36} />
          <div>
            <small>{agentName}</small>
            <p>{dialogue}</p>
            <ActionButton
              className={styles.voice}
              label={isVoiceBusy ? '语音生成中' : '播放语音'}
              title={isVoiceBusy ? '语音生成中' : '播放语音'}
              busy={isVoiceBusy}
              spinnerSize={14}
              onTap={() => void onVoice(id)}
            >
              <Icon name={isHeard ? 'graphic_eq' : 'volume_up'} size={18} />
            </ActionButton>
          </div>
        </div>
      )}
    </>
  )
}

/**
 * The place name comes from the date, because a purchase doesn't record where it was made.
 */
const ScenePurchaseCard = ({ purchase, placeName }: { purchase: DatePurchase; placeName: string }) => (
  <div className={styles.purchase}>
    <AccentTile icon={sceneItemIcon(purchase.itemCode)} color="var(--gold)" size={42} />
    <div>
      <b>
        在{placeName}买了 {purchase.itemName}
      </b>
      <small>{purchase.itemDescription}</small>
    </div>
    <span>{purchase.price}</span>
  </div>
)

/**
 * Without a memory title the place name becomes the heading. The quotation is left out if there is
 * no highlight, but the summary paragraph is there even when empty.
 */
const TripMemoryCard = ({ date }: { date: DateSession }) => (
  <section className={styles.memory} data-testid="date-memory">
    <h3>
      <Icon name="photo_album" size={16} />
      行程回忆
    </h3>
    <h2>{date.memoryTitle || date.locationName}</h2>
    <p>{date.memorySummary}</p>
    {date.highlight && <blockquote>“{date.highlight}”</blockquote>}
  </section>
)
