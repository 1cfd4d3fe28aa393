import { useRef } from 'react'
import { useHolder } from '@/core/holders'
import { TalkInput } from '@/shared/talk/TalkInput'
import { AiDisclosureLabel } from '@/ui/aiMarks'
import { ActionButton } from '@/ui/buttons'
import type { TextField } from '@/ui/form/TextInput'
import { Icon } from '@/ui/Icon'
import { formatLiveCount } from '../records/figures'
import type { LiveRoom } from '../room/liveRoom'
import { openLiveGiftSheet } from '../sheets/LiveGiftSheet'
import { openSendLuckyBag } from '../sheets/SendLuckyBagSheet'
import styles from './LiveInput.module.css'
import { LuckyBagPicture } from './LuckyBagPicture'

export function LiveInput({ room }: { room: LiveRoom }) {
  const { room: info, isAuthor, isAnonymous, hasFailed } = useHolder(room.state)
  const isSending = useHolder(room.commenting.sending)
  const field = useRef<TextField>(null)
  const send = async () => {
    if (await room.commenting.send()) field.current?.blur()
  }
  const openSheet = (open: () => unknown) => {
    // otherwise the keyboard would open again above the sheet
    field.current?.blur()
    open()
  }
  return (
    <footer className={styles.footer}>
      <AiDisclosureLabel ground="transparent" outline="transparent" color="rgb(255 255 255 / 62%)" margin="0" />
      <div className={styles.hint}>
        <Icon name="bolt" size={14} color="var(--coin)" />
        <span>发弹幕免费{!hasFailed && `；被主播翻牌回复时消耗你 ${info.replyEnergyCost} 能量`}</span>
        {!isAuthor && <IdentityChip room={room} onTap={() => openSheet(room.switchIdentity)} />}
      </div>
      <TalkInput
        ref={field}
        text={room.commenting.input}
        hint={isAnonymous ? '以「匿名观众」发弹幕…' : '发条弹幕…'}
        label="弹幕"
        maxLength={200}
        maxLines={3}
        onSendKey={() => void send()}
        className={styles.row}
        fieldClassName={styles.field}
        testId="live-room-input"
      >
        {isAuthor && (
          <ActionButton
            label="发福袋"
            className={styles.round}
            testId="live-room-send-bag"
            onTap={() => openSheet(() => openSendLuckyBag(room))}
          >
            <LuckyBagPicture size={24} />
          </ActionButton>
        )}
        {info.acceptGifts && (
          <ActionButton
            label="送礼物"
            className={styles.round}
            testId="live-room-gift"
            onTap={() => openSheet(() => openLiveGiftSheet(room.giving))}
          >
            <Icon name="card_giftcard" size={20} color="var(--coin)" />
          </ActionButton>
        )}
        <LikeButton room={room} />
        <ActionButton
          label="发送弹幕"
          className={`${styles.round} ${styles.send}`}
          busy={isSending}
          testId="live-room-send"
          onTap={() => void send()}
        >
          <Icon name="send" size={20} />
        </ActionButton>
      </TalkInput>
    </footer>
  )
}

function IdentityChip({ room, onTap }: { room: LiveRoom; onTap: () => void }) {
  const { isAnonymous, isSwitching } = useHolder(room.state)
  return (
    <ActionButton
      label="切换身份"
      className={styles.chip}
      busy={isSwitching}
      spinnerSize={14}
      testId="live-identity-chip"
      onTap={onTap}
    >
      <Icon name={isAnonymous ? 'theater_comedy' : 'account_circle'} size={14} />
      {isAnonymous ? '匿名中' : '公开身份'}
      <Icon name="chevron_right" size={14} />
    </ActionButton>
  )
}

function LikeButton({ room }: { room: LiveRoom }) {
  const count = useHolder(room.likes, ({ total, pending }) => total + pending)
  return (
    <ActionButton label="点赞" className={styles.round} testId="live-room-like" onTap={room.like}>
      <Icon name="favorite" size={20} color="var(--rose)" />
      {count > 0 && <small>{formatLiveCount(count)}</small>}
    </ActionButton>
  )
}
