import { useState } from 'react'
import { apiErrorTextOr } from '@/core/api'
import { useHolder, useLoaded } from '@/core/holders'
import { haptic } from '@/platform/phone'
import type { BubbleItem } from '@/shared/chatBubble/bubbles'
import { ChatBubble } from '@/shared/chatBubble/ChatBubble'
import { REMOVING } from '@/shared/wardrobe'
import { FormSegmentedChoice } from '@/ui/form/FormChoices'
import { RefreshFailedBanner } from '@/ui/PagedList'
import { Spinner } from '@/ui/Spinner'
import { ScrollArea } from '@/ui/scroll/ScrollArea'
import { askInDialog } from '@/ui/sheets'
import { EmptyStateView, LoadErrorView, LoadingView } from '@/ui/states'
import styles from './BubbleShop.module.css'
import type { BubbleWardrobe } from './wardrobes'

const isUsable = ({ owned, priceEnergy }: BubbleItem) => owned || priceEnergy < 1

async function confirmBubblePurchase({ name, priceEnergy }: BubbleItem): Promise<boolean> {
  haptic('medium')
  const answer = await askInDialog({
    title: `买断 ${name}`,
    message: `支付 ${priceEnergy} 能量后永久拥有，下次可直接佩戴。`,
    careful: true,
    actions: [
      { label: '取消', value: false, quiet: true },
      { label: `${priceEnergy} 能量`, value: true, icon: 'bolt', testId: 'bubble-buy' },
    ],
  })
  return answer === true
}

export function BubbleShop({ wardrobe }: { wardrobe: BubbleWardrobe }) {
  const { value, loading, error } = useLoaded(wardrobe.catalogue)
  const { busyId } = useHolder(wardrobe.state)
  const [ownedOnly, setOwnedOnly] = useState(false)
  const [previewedId, setPreviewedId] = useState<number>()
  const load = wardrobe.catalogue.refresh
  if (!value)
    return loading ? (
      <LoadingView />
    ) : (
      <LoadErrorView message={apiErrorTextOr(error, '聊天气泡暂时无法打开')} onRetry={() => void load()} />
    )

  const { items, energy } = value
  const previewed = items.find(({ id }) => id === previewedId) ?? items.find(({ equipped }) => equipped) ?? items[0]
  const shown = items.filter((bubble) => !ownedOnly || isUsable(bubble))

  async function act(bubble: BubbleItem) {
    if (wardrobe.state.get().busyId !== undefined) return
    if (bubble.equipped) return wardrobe.takeOff()
    if (!isUsable(bubble) && !(await confirmBubblePurchase(bubble))) return
    setPreviewedId(bubble.id)
    await (isUsable(bubble) ? wardrobe.wear(bubble) : wardrobe.buy(bubble))
  }
  return (
    <ScrollArea className={styles.page} onRefresh={load}>
      {Boolean(error) && !loading && <RefreshFailedBanner onRetry={() => void load()} />}
      <BubblePreviewCard bubble={previewed} energy={energy} />
      <header className={styles.heading}>
        <h2>气泡衣橱</h2>
        <FormSegmentedChoice
          label="气泡衣橱"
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
      {shown.length === 0 && <EmptyStateView icon="chat_bubble_outline" title="还没有已拥有的聊天气泡" compact />}
      {shown.map((bubble) => (
        <BubbleThemeCard
          key={bubble.id}
          bubble={bubble}
          selected={bubble === previewed}
          busy={busyId === bubble.id || busyId === REMOVING}
          onPreview={() => {
            haptic()
            setPreviewedId(bubble.id)
          }}
          onAct={() => void act(bubble)}
        />
      ))}
    </ScrollArea>
  )
}

const BubblePreviewCard = ({ bubble, energy }: { bubble: BubbleItem | undefined; energy: number }) => (
  <section className={styles.preview}>
    <header>
      <h2>{bubble?.name ?? '默认气泡'}</h2>
      <span className={styles.energy}>{energy} 能量</span>
    </header>
    <p>{bubble?.description || '清晰、克制，适合长时间聊天'}</p>
    <div key={bubble?.id ?? 0} className={styles.talk}>
      <ChatBubble skin={bubble} mine={false} maxWidth="78%" padding="11px 14px">
        <span className={styles.line}>今天也有认真想起你。</span>
      </ChatBubble>
      <ChatBubble skin={bubble} mine maxWidth="78%" padding="11px 14px" className={styles.mine}>
        <span className={styles.line}>那就把今天也好好记住。</span>
      </ChatBubble>
    </div>
  </section>
)

interface BubbleThemeCardProps {
  bubble: BubbleItem
  selected: boolean
  busy: boolean
  onPreview: () => void
  onAct: () => void
}

function BubbleThemeCard({ bubble, selected, busy, onPreview, onAct }: BubbleThemeCardProps) {
  const { name, description, priceEnergy, owned, equipped } = bubble
  const tag = priceEnergy < 1 ? '免费' : owned ? '已拥有' : undefined
  const label = equipped ? '使用中' : isUsable(bubble) ? '使用' : `${priceEnergy} 能量`
  return (
    <section className={styles.card} data-selected={selected ? '' : undefined}>
      <button type="button" className={styles.look} aria-label={`预览 ${name}`} onClick={onPreview}>
        <span className={styles.sample}>
          <ChatBubble skin={bubble} mine maxWidth="72px" padding="10px 12px">
            <span className={styles.line}>你好</span>
          </ChatBubble>
        </span>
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
        disabled={busy}
        data-testid={`bubble-${bubble.id}`}
        onClick={onAct}
      >
        {busy ? <Spinner size={16} color="#fff" /> : label}
      </button>
    </section>
  )
}
