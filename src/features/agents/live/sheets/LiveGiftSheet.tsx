import { useState } from 'react'
import { asyncHolder, useHolder, useLoaded } from '@/core/holders'
import { GiftOptionTile } from '@/features/money/gifts'
import { fetchGiftCatalogue, type GiftItem } from '@/shared/gifts'
import { GradientActionButton, SecondaryButton } from '@/ui/buttons'
import { FormChoiceChips } from '@/ui/form/FormChoices'
import { Icon } from '@/ui/Icon'
import { AppBottomSheet, showAppSheet } from '@/ui/sheets'
import { LoadingView } from '@/ui/states'
import type { Giving } from '../room/giving'
import styles from './LiveGiftSheet.module.css'

const COUNTS = ['1', '10', '66', '188'].map((value) => ({ value, label: `×${value}`, testId: `live-gift-x${value}` }))

/** Gifts without a price can't be sent here. */
const loadGifts = async () => (await fetchGiftCatalogue()).filter(({ price }) => price > 0)

interface LiveGiftSheetProps {
  giving: Giving
  onClose: () => void
}

function LiveGiftSheet({ giving, onClose }: LiveGiftSheetProps) {
  const [catalogue] = useState(() => asyncHolder(loadGifts))
  const { value: gifts = [], loading } = useLoaded(catalogue)
  const [chosen, choose] = useState<GiftItem>()
  const [countText, setCountText] = useState('1')
  const isSending = useHolder(giving.sending)
  const [gift, count] = [chosen ?? gifts[0], Number(countText)]

  const send = async () => {
    if (gift && (await giving.give(gift, count))) onClose()
  }
  return (
    <AppBottomSheet
      title="送礼物给主播"
      subtitle="铜币支付 · 60% 按 1:1 转为能量实时给作者，40% 归平台"
      padding="0 16px 16px"
      testId="live-gift-sheet"
      footer={
        <div className={styles.send}>
          <p>{gift && `送出 ${gift.name} ×${count} · 合计 ${gift.price * count} 铜币`}</p>
          <GradientActionButton
            label="送出"
            icon="card_giftcard"
            width={124}
            height={46}
            busy={isSending}
            testId="live-gift-send"
            onTap={gift && (() => void send())}
          />
        </div>
      }
    >
      {gifts.length > 0 ? (
        <div className={styles.gifts}>
          {gifts.map((one) => (
            <GiftOptionTile
              key={one.giftCode}
              gift={one}
              selected={one.giftCode === gift?.giftCode}
              onTap={() => choose(one)}
            />
          ))}
        </div>
      ) : (
        <div className={styles.state}>
          {loading ? (
            <LoadingView />
          ) : (
            <>
              <Icon name="cloud_off" size={34} color="var(--text-dim)" />
              <p>礼物目录加载失败</p>
              <SecondaryButton label="重新加载" icon="refresh" expand={false} onTap={() => void catalogue.refresh()} />
            </>
          )}
        </div>
      )}
      <div className={styles.count}>
        <span>数量</span>
        <FormChoiceChips items={COUNTS} value={countText} onChange={setCountText} label="数量" accent="var(--rose)" />
      </div>
    </AppBottomSheet>
  )
}

export const openLiveGiftSheet = (giving: Giving): Promise<unknown> =>
  giving.choose(() => showAppSheet(({ close }) => <LiveGiftSheet giving={giving} onClose={close} />, { careful: true }))
