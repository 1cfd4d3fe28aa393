/*
 * Shows the chat bubbles of a wardrobe below a preview card and lets the user buy, wear or take
 * them off. The catalogue supplies the items and the energy, the wardrobe's state tells what is
 * busy, and only the previewed id is kept here. An item's action runs `act`, which asks for
 * confirmation where needed and leaves the change itself to the wardrobe.
 */
import { useState } from 'react'
import { useFreshlyLoaded, useHolder } from '@/core/holders'
import type { BubbleItem } from '@/shared/chatBubble/bubbles'
import { ChatBubble } from '@/shared/chatBubble/ChatBubble'
import { confirmPurchase, isUsable, REMOVING, WareList } from '@/shared/wardrobe'
import { RefreshFailedBanner } from '@/ui/PagedList'
import { ScrollArea } from '@/ui/scroll/ScrollArea'
import { UnloadedView } from '@/ui/UnloadedView'
import styles from './BubbleShop.module.css'
import type { BubbleWardrobe } from './wardrobes'

export function BubbleShop({ wardrobe }: { wardrobe: BubbleWardrobe }) {
  const { value, error } = useFreshlyLoaded(wardrobe.catalogue)
  // Holds the id of the bubble being changed, or REMOVING, which marks all bubbles as busy at
  // once.
  const { busyId } = useHolder(wardrobe.state)
  const [previewedId, setPreviewedId] = useState<number>()
  const load = wardrobe.catalogue.refresh
  // Replaces the shop only while there is no value at all. If a value exists beside an error, the
  // shop stays and gets a banner.
  if (!value) return <UnloadedView holder={wardrobe.catalogue} failedText="聊天气泡暂时无法打开" />

  const { items, energy } = value
  // The user's choice comes first, then the worn bubble, then the first one. An empty catalogue
  // leaves this undefined, and the card then uses its default texts. Storing the id rather than
  // the item means a reload also updates the preview.
  const previewed = items.find(({ id }) => id === previewedId) ?? items.find(({ equipped }) => equipped) ?? items[0]

  async function act(bubble: BubbleItem) {
    // Checked before the dialog, so that nobody confirms a purchase that can't begin.
    if (!wardrobe.canBegin(bubble.id)) return
    if (bubble.equipped) return wardrobe.takeOff()
    // Declining the purchase ends here, before the preview moves to this bubble.
    if (!isUsable(bubble) && !(await confirmPurchase(bubble, '下次可直接佩戴。', 'bubble-buy'))) return
    setPreviewedId(bubble.id)
    await (isUsable(bubble) ? wardrobe.wear(bubble) : wardrobe.buy(bubble))
  }
  return (
    <ScrollArea className={styles.page} onRefresh={load}>
      {Boolean(error) && <RefreshFailedBanner onRetry={() => void load()} />}
      <BubblePreviewCard bubble={previewed} energy={energy} />
      <WareList
        title="气泡衣橱"
        items={items}
        sample={(bubble) => (
          <ChatBubble skin={bubble} mine maxWidth="72px" padding="10px 12px">
            <span className={styles.line}>你好</span>
          </ChatBubble>
        )}
        previewed={previewed}
        onPreview={({ id }) => setPreviewedId(id)}
        onAct={(bubble) => void act(bubble)}
        isBusy={({ id }) => busyId === id || busyId === REMOVING}
        canTakeOff
        wearLabel="使用"
        empty={{ icon: 'chat_bubble_outline', title: '还没有已拥有的聊天气泡' }}
        testId="bubble"
      />
    </ScrollArea>
  )
}

/**
 * The name falls back only if it is null or undefined, but an empty description is replaced too,
 * because of `||`. The key remounts the sample talk when another bubble is previewed.
 */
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
