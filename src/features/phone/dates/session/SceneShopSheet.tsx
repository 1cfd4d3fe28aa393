/*
 * Lists what can be bought at the place of a date, with the wallet balance in the header and a
 * price on each item. The sheet buys nothing itself: a tap passes the item to onChoose, and the
 * caller decides what follows. All data comes from the props, so the balance changes only when a
 * new scene is passed in.
 */
import type { CSSProperties } from 'react'
import { Tappable } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { AccentTile } from '../look/pieces'
import type { DateExperience, DateSession, DateShopItem } from '../records/session'
import styles from './sheets.module.css'
import { sceneItemIcon } from './shopIcons'

interface SceneShopSheetProps {
  date: DateSession
  scene: DateExperience
  onChoose: (item: DateShopItem) => void
}

/**
 * For the CSS, only the presence of data-short matters: React writes the attribute for an empty
 * string and omits it for undefined.
 */
const Coins = ({ amount, isShort = false }: { amount: number; isShort?: boolean }) => (
  <span className={styles.coins} data-short={isShort ? '' : undefined}>
    {amount}
    <Icon name="toll" size={13} color="var(--gold)" />
  </span>
)

/**
 * A price above the balance is only marked; the item can still be tapped. With a balance of 30, a
 * price of 30 isn't marked and 31 is.
 */
export const SceneShopSheet = ({ date, scene, onChoose }: SceneShopSheetProps) => (
  <>
    <header className={styles.shop}>
      <AccentTile icon="storefront" color="var(--gold)" />
      <div>
        <h2>{date.locationName} · 小店</h2>
        <small>每次购买会成为行程中的一段真实互动</small>
      </div>
      <Coins amount={scene.walletBalance} />
    </header>
    <div className={styles.goods}>
      {scene.shopItems.map((item) => (
        <Tappable
          key={item.code}
          className={styles.item}
          style={{ '--tone': item.accent } as CSSProperties}
          testId={`item-${item.code}`}
          onTap={() => onChoose(item)}
        >
          <span className={styles.top}>
            <AccentTile icon={sceneItemIcon(item.code)} color={item.accent} size={36} />
            <Coins amount={item.price} isShort={scene.walletBalance < item.price} />
          </span>
          <b>{item.name}</b>
          <small>{item.description}</small>
        </Tappable>
      ))}
    </div>
  </>
)
