import { type CSSProperties, useState } from 'react'
import { AvatarPicture } from '@/shared/avatars/FramedAvatar'
import type { GiftEvent, GiftItem } from '@/shared/gifts'
import { ActionText } from '@/shared/messageText'
import { Icon } from '@/ui/Icon'
import { Spinner } from '@/ui/Spinner'
import styles from './cards.module.css'
import { giftImageUrl } from './giftPicture'

function GiftPicture({ assetKey }: { assetKey: string }) {
  const [isMissing, setMissing] = useState(false)
  if (isMissing) return <Icon name="card_giftcard" size={28} color="var(--tone, #ff8fcb)" />
  return <img src={giftImageUrl(assetKey)} alt="" draggable={false} onError={() => setMissing(true)} />
}

interface GiftOptionTileProps {
  gift: GiftItem
  selected: boolean
  onTap: () => void
}

export const GiftOptionTile = ({ gift, selected, onTap }: GiftOptionTileProps) => (
  <button type="button" className={styles.option} aria-pressed={selected} onClick={onTap}>
    <GiftPicture assetKey={gift.assetKey} />
    <strong>{gift.name}</strong>
    <small>{gift.price} 铜币</small>
  </button>
)

const LOOKS = {
  failed: { accent: '#ff7d8c', tint: '#ffb4bd', label: '礼物送出失败' },
  delivered: { accent: '#8de1c5', tint: '#afe9d7', label: '礼物已送达' },
  pending: { accent: '#ff9bcf', tint: '#bfafc2', label: '礼物正在送达' },
}

interface GiftDeliveryCardProps {
  giftName: string
  giftKey: string
  agentName: string
  note: string
  delivered: boolean
  /** The text of the chat message, shown once the gift is delivered. */
  text: string
  /** Why the gift couldn't be sent. */
  failure?: string
}

/** A gift that the user has sent: still on its way, delivered or failed. */
export function GiftDeliveryCard(props: GiftDeliveryCardProps) {
  const { giftName, giftKey, agentName, delivered, failure = '' } = props
  const [note, text] = [props.note.trim(), props.text.trim()]
  const state = failure.trim() ? 'failed' : delivered ? 'delivered' : 'pending'
  const { accent, tint, label } = LOOKS[state]
  const waiting = '礼物已提交，等待智能体回应'
  const [title, line] = {
    failed: [`${giftName} 未能送出`, failure.trim()],
    delivered: [`${giftName} 已送达`, text || waiting],
    pending: [`正在送给 ${agentName}`, waiting],
  }[state] as [string, string]
  return (
    <section
      className={styles.delivery}
      style={{ '--tone': accent, '--tint': tint } as CSSProperties}
      role="img"
      aria-label={label}
    >
      <span className={styles.box}>
        <GiftPicture assetKey={giftKey} />
      </span>
      <span className={styles.words}>
        <strong>{title}</strong>
        <span className={styles.text}>{line}</span>
        {note && <span className={styles.note}>“{note}”</span>}
      </span>
      {state === 'pending' ? (
        <Spinner size={19} color={accent} />
      ) : (
        <Icon name={state === 'failed' ? 'error_outline' : 'check_circle'} size={20} color={accent} />
      )}
    </section>
  )
}

interface GiftSentCardProps {
  gift: Pick<GiftEvent, 'giftName' | 'giftAssetKey' | 'message' | 'feedback'>
  agentName: string
  agentAvatarUrl: string
}

/** A delivered gift with the agent's answer. */
export function GiftSentCard({ gift, agentName, agentAvatarUrl }: GiftSentCardProps) {
  const note = gift.message.trim()
  return (
    <section className={styles.sent}>
      <div className={styles.gift}>
        <GiftPicture assetKey={gift.giftAssetKey} />
        <div>
          <p>
            送给 {agentName} 一个{gift.giftName}
          </p>
          {note && <em>“{note}”</em>}
        </div>
      </div>
      <div className={styles.reply}>
        <AvatarPicture src={agentAvatarUrl} diameter={30} />
        <div>
          <strong>{agentName}</strong>
          <div className={styles.answer}>
            <ActionText text={gift.feedback} actionColor="#bdaac2" actionBackground="rgb(189 170 194 / 10%)" />
          </div>
        </div>
      </div>
    </section>
  )
}

/** "一位住客 送了玫瑰，并说“晚安”" */
export function giftNoticeText({ senderName, giftName, message }: GiftEvent): string {
  const words = message.trim()
  return `${senderName.trim() || '一位住客'} 送了${giftName}${words && `，并说“${words}”`}`
}

export const GiftTickerLine = ({ gift }: { gift: GiftEvent }) => (
  <span className={styles.line}>
    <AvatarPicture src={gift.senderAvatarUrl} diameter={34} />
    <span>{giftNoticeText(gift)}</span>
  </span>
)
