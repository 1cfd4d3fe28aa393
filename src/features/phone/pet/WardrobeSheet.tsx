/*
 * Lets the user dress the pet, one slot at a time. A tap on a tile calls `shared.dress`, and the
 * sheet then follows the shared holders: `pet` tells which tile is worn, `dressing` which one is
 * busy. The chosen slot is the only state of its own.
 */
import { type CSSProperties, useState } from 'react'
import { useHolder } from '@/core/holders'
import { IconButton, Tappable } from '@/ui/buttons'
import { FormSegmentedChoice } from '@/ui/form/FormChoices'
import { Icon, type IconName } from '@/ui/Icon'
import { Spinner } from '@/ui/Spinner'
import { AppBottomSheet, showAppSheet } from '@/ui/sheets'
import { itemColor } from './itemColor'
import { SLOT_LOOKS, SLOTS, type Slot } from './petState'
import { NOTHING, type SharedPet } from './sharedPet'
import styles from './sheets.module.css'

/**
 * Built once from SLOTS, so the choices keep that order and use the labels of SLOT_LOOKS.
 */
const CHOICES = SLOTS.map((value) => ({ value, label: SLOT_LOOKS[value].label }))

/** The pet wears an item as soon as the user taps it, so there is nothing to save when the sheet is closed. */
function WardrobeSheet({ shared, close }: { shared: SharedPet; close: () => void }) {
  // Read from the holder, not passed in as a value, because the pet changes while the sheet is
  // open and the worn mark must move with it.
  const pet = useHolder(shared.pet.state, ({ value }) => value)
  // The id of the item being put on, or NOTHING while a slot is being emptied. The separate marker
  // tells emptying apart from no change running.
  const dressing = useHolder(shared.state, (state) => state.dressing)
  const [slot, setSlot] = useState<Slot>('HEAD')
  // Must stay below the hooks, since React needs the same hooks in each render.
  if (!pet) return null
  // An absent entry and an empty text both count as nothing worn and mark the first tile.
  const worn = pet.equipped[slot]
  // Items of a slot share its icon and are told apart by color and name.
  const { icon } = SLOT_LOOKS[slot]
  return (
    <AppBottomSheet padding="0 18px 22px" testId="pet-wardrobe">
      <header className={styles.head}>
        <h2>{pet.name}的衣橱</h2>
        <IconButton icon="close" size={21} label="关闭" onTap={close} />
      </header>
      <FormSegmentedChoice items={CHOICES} value={slot} onChange={setSlot} label="位置" />
      <div className={styles.tiles}>
        <WardrobeTile
          name="不佩戴"
          subtitle="保持原本样子"
          icon="block"
          color="#8a96a3"
          isWorn={!worn}
          isBusy={dressing === NOTHING}
          onTap={() => void shared.dress(slot, null)}
        />
        {pet.catalog
          .filter((item) => item.slot === slot)
          .map((item) => (
            <WardrobeTile
              key={item.id}
              name={item.name}
              subtitle={item.owned ? '已拥有' : item.description}
              icon={icon}
              color={itemColor(item)}
              isWorn={worn === item.id}
              isBusy={dressing === item.id}
              onTap={item.owned ? () => void shared.dress(slot, item.id) : undefined}
            />
          ))}
      </div>
    </AppBottomSheet>
  )
}

interface WardrobeTileProps {
  name: string
  subtitle: string
  icon: IconName
  color: string
  isWorn: boolean
  isBusy: boolean
  /** Undefined if the pet doesn't own the item. */
  onTap?: () => void
}

/**
 * A busy tile drops its handler, so it can't be tapped again until its change has ended.
 */
const WardrobeTile = ({ name, subtitle, icon, color, isWorn, isBusy, onTap }: WardrobeTileProps) => (
  <Tappable
    className={isWorn ? `${styles.tile} ${styles.worn}` : styles.tile}
    style={{ '--tone': color } as CSSProperties}
    onTap={isBusy ? undefined : onTap}
  >
    <span className={styles.disc}>{isBusy ? <Spinner size={20} color={color} /> : <Icon name={icon} size={25} />}</span>
    <span className={styles.words}>
      <b>{name}</b>
      <small>{subtitle}</small>
    </span>
  </Tappable>
)

/**
 * Takes the `SharedPet`, not a `Pet`, so that the open sheet can both change the pet and see the
 * change.
 */
export function openWardrobe(shared: SharedPet): void {
  void showAppSheet(({ close }) => <WardrobeSheet shared={shared} close={close} />, { heightShare: 0.72 })
}
