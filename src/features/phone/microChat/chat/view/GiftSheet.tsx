/*
 * Lets the user pick one purchased item and write an optional note to go with it. `chooseGift`
 * opens the sheet and waits; the sheet hands the product id and the trimmed note to `close`, and
 * `chooseGift` adds `forgetNote` to that result. The unfinished note is stored outside the
 * component under a place made from the agent's id, so it doesn't depend on the sheet staying
 * open. Nothing is sent here: the caller sends the gift and then calls `forgetNote`.
 */
import { useState } from 'react'
import { unsavedTexts } from '@/shared/unsavedTexts'
import { useUnsavedText } from '@/shared/useUnsavedText'
import { accentStyle } from '@/ui/accent'
import { IconButton, PrimaryButton } from '@/ui/buttons'
import { TextInput } from '@/ui/form/TextInput'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { AppBottomSheet, showAppSheet } from '@/ui/sheets'
import type { PurchasedItem } from '../purchasedItems'
import styles from './GiftSheet.module.css'

const PINK = accentStyle('#ff6f9f')

interface Gift {
  readonly productId: string
  readonly note: string
  /** Call this after the gift was sent. Until then, the note is kept for the next attempt. */
  forgetNote(): void
}

interface GiftSheetProps {
  /**
   * Key under which the unfinished note is stored. It must be the same string that `forgetNote`
   * drops, which is why `chooseGift` makes it once and passes it in.
   */
  place: string
  agentName: string
  items: readonly PurchasedItem[]
  /**
   * Called with a gift on confirmation, and without an argument by the close button, which leaves
   * `chooseGift` with `undefined`.
   */
  close: (gift?: Omit<Gift, 'forgetNote'>) => void
}

function GiftSheet({ place, agentName, items, close }: GiftSheetProps) {
  // The product id of the checked radio input. As long as it is falsy, the confirm button gets no
  // `onTap`, so a gift can't be confirmed without an item.
  const [chosen, setChosen] = useState('')
  // `write` receives the text as typed. Spaces at the ends are cut only on confirmation, so they
  // don't vanish while the user is still between two words.
  const [note, write] = useUnsavedText(place)
  return (
    <AppBottomSheet
      padding="4px 16px 16px"
      testId="gift-sheet"
      footer={
        <div className={styles.end} style={PINK}>
          <PrimaryButton
            icon="card_giftcard"
            label="确认赠送"
            glow={false}
            onTap={chosen ? () => close({ productId: chosen, note: note.trim() }) : undefined}
          />
        </div>
      }
    >
      <div style={PINK}>
        <header className={styles.head}>
          <span className={styles.emblem}>
            <Icon name="card_giftcard" size={22} />
          </span>
          <div className={styles.words}>
            <h2 className={styles.title}>送给 {agentName}</h2>
            <p className={styles.terms}>每次赠送消耗一件已购商品</p>
          </div>
          <IconButton icon="close" label="关闭" onTap={() => close()} />
        </header>
        <div className={styles.items} role="radiogroup" aria-label="已购商品">
          {items.map(({ productId, name, imageUrl, quantity }) => (
            <label key={productId} className={styles.item}>
              <CachedImageView
                src={imageUrl}
                width={50}
                height={50}
                className={styles.picture}
                errorView={
                  <span className={styles.plain}>
                    <Icon name="card_giftcard" size={23} />
                  </span>
                }
              />
              <span className={styles.words}>
                <span className={styles.name}>{name}</span>
                <span className={styles.terms}>持有 {quantity} 件</span>
              </span>
              <input
                type="radio"
                name="gift"
                className={styles.radio}
                checked={chosen === productId}
                onChange={() => setChosen(productId)}
              />
            </label>
          ))}
        </div>
        <TextInput
          value={note}
          onChange={write}
          hint="写一句礼物留言（可选）"
          label="礼物留言"
          maxLines={3}
          className={styles.note}
        />
      </div>
    </AppBottomSheet>
  )
}

/** Lets the user choose a gift and write a note to it. */
export async function chooseGift(
  agentId: string,
  agentName: string,
  items: readonly PurchasedItem[],
): Promise<Gift | undefined> {
  // One place for each agent, so a note begun for one agent doesn't turn up in the sheet of
  // another.
  const place = `gift ${agentId}`
  const gift = await showAppSheet<Omit<Gift, 'forgetNote'>>(
    ({ close }) => <GiftSheet place={place} agentName={agentName} items={items} close={close} />,
    { barrier: 0.42, heightShare: 0.76 },
  )
  // A cancelled choice is passed on as `undefined`, and the draft isn't dropped on that path.
  // After a confirmation it isn't dropped either until the caller says so, because sending can
  // still fail.
  return gift && { ...gift, forgetNote: () => unsavedTexts.drop(place) }
}
