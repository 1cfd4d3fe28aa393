import { useState } from 'react'
import { apiErrorTextOr } from '@/core/api'
import { useHolder } from '@/core/holders'
import type { PendingGift } from '@/shared/gifts'
import { GradientActionButton, IconButton, SecondaryButton } from '@/ui/buttons'
import { FormTextField } from '@/ui/form/FormTextField'
import { Icon } from '@/ui/Icon'
import { AppBottomSheet, showAppSheet } from '@/ui/sheets'
import { LoadingView } from '@/ui/states'
import { GiftOptionTile } from './cards'
import styles from './GiftSheet.module.css'
import { createGiftChoice } from './giftChoice'

export interface GiftReceiver {
  agentId: string
  agentName: string
}

interface GiftSheetProps extends GiftReceiver {
  onClose: (gift?: PendingGift) => void
}

function GiftSheet({ agentId, agentName, onClose }: GiftSheetProps) {
  // An effect would load again after a page over the sheet was closed, and forget the chosen gift.
  const [choice] = useState(() => {
    const choice = createGiftChoice(agentId, onClose)
    void choice.load()
    return choice
  })
  const { catalogue, selected, loading, error, message } = useHolder(choice.state)

  const draw = () => {
    if (loading)
      return (
        <div className={styles.state}>
          <LoadingView />
        </div>
      )
    if (error)
      return (
        <div className={styles.state}>
          <Icon name="cloud_off" size={34} color="var(--text-dim)" />
          <p>{apiErrorTextOr(error, '礼物暂时没有送达')}</p>
          <SecondaryButton label="重新加载" icon="refresh" expand={false} onTap={() => void choice.load()} />
        </div>
      )
    return (
      <>
        <div className={styles.gifts}>
          {catalogue.map((gift) => (
            <GiftOptionTile
              key={gift.giftCode}
              gift={gift}
              selected={gift.giftCode === selected?.giftCode}
              onTap={() => choice.select(gift)}
            />
          ))}
        </div>
        <FormTextField
          hint="想对TA说的话（可不填）"
          label="留言"
          value={message}
          minLines={2}
          maxLines={3}
          maxLength={120}
          testId="gift-message"
          onChange={choice.write}
        />
        {selected && (
          <p className={styles.notice}>
            <Icon name="info_outlined" size={16} />
            礼物使用铜币支付，60% 按 1:1 转为能量实时发给作者，40% 归平台。
          </p>
        )}
      </>
    )
  }
  return (
    <AppBottomSheet
      padding="0 16px 14px"
      footer={
        !loading &&
        !error && (
          <GradientActionButton
            label={selected ? `送出礼物 · ${selected.price} 铜币` : '选择礼物'}
            icon="card_giftcard"
            testId="gift-send"
            onTap={selected && choice.send}
          />
        )
      }
    >
      <header className={styles.header}>
        <span className={styles.emblem}>
          <Icon name="card_giftcard" size={22} />
        </span>
        <div>
          <h2>送给 {agentName}</h2>
          <p>挑一份能表达心意的礼物</p>
        </div>
        <IconButton icon="close" size={22} label="关闭" onTap={() => onClose()} />
      </header>
      <div className={styles.body}>{draw()}</div>
    </AppBottomSheet>
  )
}

export const openGiftSheet = (receiver: GiftReceiver): Promise<PendingGift | undefined> =>
  showAppSheet<PendingGift>(({ close }) => <GiftSheet {...receiver} onClose={close} />, {
    heightShare: 0.88,
    careful: true,
  })
