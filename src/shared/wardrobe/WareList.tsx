import { type ReactNode, useState } from 'react'
import { haptic } from '@/platform/phone'
import { FormSegmentedChoice } from '@/ui/form/FormChoices'
import type { IconName } from '@/ui/Icon'
import { Spinner } from '@/ui/Spinner'
import { askInDialog } from '@/ui/sheets'
import { EmptyStateView } from '@/ui/states'
import { type Decoration, isUsable } from './records'
import styles from './WareList.module.css'

interface WareListProps<T extends Decoration> {
  title: string
  items: readonly T[]
  /** The preview at the beginning of each card. */
  sample: (item: T) => ReactNode
  previewed: T | undefined
  onPreview: (item: T) => void
  /** Called by the card's button, which buys the item, puts it on or takes it off. */
  onAct: (item: T) => void
  isBusy: (item: T) => boolean
  /** without this, the worn item can't be taken off */
  canTakeOff?: boolean
  wearLabel: string
  empty: { icon: IconName; title: string }
  testId: string
}

/** The decorations of one kind, or only those that the user owns. */
export function WareList<T extends Decoration>(props: WareListProps<T>) {
  const { title, items, previewed, onPreview, onAct, isBusy, empty } = props
  const [ownedOnly, setOwnedOnly] = useState(false)
  const shown = items.filter((item) => !ownedOnly || isUsable(item))
  return (
    <>
      <header className={styles.heading}>
        <h2>{title}</h2>
        <FormSegmentedChoice
          label={title}
          value={ownedOnly ? 'owned' : 'all'}
          onChange={(choice) => {
            haptic()
            setOwnedOnly(choice === 'owned')
          }}
          items={[
            { value: 'all', label: '全部' },
            { value: 'owned', label: `已拥有 ${items.filter(isUsable).length}` },
          ]}
        />
      </header>
      {shown.length === 0 && <EmptyStateView {...empty} compact />}
      {shown.map((item) => (
        <WareCard
          key={item.id}
          {...props}
          item={item}
          isSelected={item === previewed}
          isWorking={isBusy(item)}
          onPreview={() => {
            haptic()
            onPreview(item)
          }}
          onAct={() => onAct(item)}
        />
      ))}
    </>
  )
}

interface WareCardProps<T extends Decoration>
  extends Pick<WareListProps<T>, 'sample' | 'canTakeOff' | 'wearLabel' | 'testId'> {
  item: T
  isSelected: boolean
  isWorking: boolean
  onPreview: () => void
  onAct: () => void
}

function WareCard<T extends Decoration>(props: WareCardProps<T>) {
  const { item, sample, isSelected, isWorking, onPreview, onAct, canTakeOff, wearLabel, testId } = props
  const { id, name, description, priceEnergy, owned, equipped } = item
  const tag = priceEnergy < 1 ? '免费' : owned ? '已拥有' : undefined
  const label = equipped ? '使用中' : isUsable(item) ? wearLabel : `${priceEnergy} 能量`
  return (
    <section className={styles.card} data-selected={isSelected ? '' : undefined}>
      <button type="button" className={styles.look} aria-label={`预览 ${name}`} onClick={onPreview}>
        <span className={styles.sample}>{sample(item)}</span>
        <span className={styles.words}>
          <span>
            <strong>{name}</strong>
            {tag && <b>{tag}</b>}
          </span>
          <small>{description}</small>
        </span>
      </button>
      <button
        type="button"
        className={styles.act}
        data-worn={equipped ? '' : undefined}
        disabled={isWorking || (equipped && !canTakeOff)}
        aria-label={label}
        data-testid={`${testId}-${id}`}
        onClick={onAct}
      >
        {isWorking ? <Spinner size={16} color="#fff" /> : label}
      </button>
    </section>
  )
}

/** Lets the user confirm the price. `message` ends the sentence about it. */
export async function confirmPurchase(item: Decoration, message: string, testId: string): Promise<boolean> {
  haptic('medium')
  const answer = await askInDialog({
    title: `买断 ${item.name}`,
    message: `支付 ${item.priceEnergy} 能量后永久拥有，${message}`,
    careful: true,
    actions: [
      { label: '取消', value: false, quiet: true },
      { label: `${item.priceEnergy} 能量`, value: true, filled: true, icon: 'bolt', testId },
    ],
  })
  return answer === true
}
