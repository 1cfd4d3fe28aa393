/*
 * A row of chips that choose the card type of the square, one at a time. The selected chip follows
 * from value alone, so a tap shows only after the owner has passed the new value back.
 */
import type { CardType } from '@/shared/records/kinds'
import { Icon, type IconName } from '@/ui/Icon'
import styles from './CardTypeFilterBar.module.css'
import { cardKinds } from './cardKinds'

/**
 * The first chip has no type, which means no filter; it matches when value is undefined. The other
 * icons come from cardKinds, so a chip and the ribbon on a card show the same one.
 */
const CHIPS: readonly { label: string; type: CardType | undefined; icon: IconName; testId: string }[] = [
  { label: '全部', type: undefined, icon: 'apps', testId: 'square-card-type-all' },
  { label: '多人卡', type: 'GROUP', icon: cardKinds.GROUP.icon, testId: 'square-card-type-group' },
  { label: '玩法卡', type: 'GAME', icon: cardKinds.GAME.icon, testId: 'square-card-type-game' },
  { label: '直播卡', type: 'LIVE', icon: cardKinds.LIVE.icon, testId: 'square-card-type-live' },
]

interface CardTypeFilterBarProps {
  value: CardType | undefined
  onChange: (type: CardType | undefined) => void
}

/**
 * onChange is called for the selected chip too, and callers must expect the same type again. An
 * icon has the middle color of its kind only while its chip isn't selected: with value GAME, the
 * icons of GROUP and LIVE are colored, and that of GAME takes the default color.
 */
export const CardTypeFilterBar = ({ value, onChange }: CardTypeFilterBarProps) => (
  <div role="radiogroup" aria-label="卡片类型" className={styles.bar}>
    {CHIPS.map(({ label, type, icon, testId }) => (
      // biome-ignore lint/a11y/useSemanticElements: a second tap reloads the list, which a radio input can't do
      <button
        key={label}
        type="button"
        role="radio"
        aria-checked={type === value}
        className={styles.chip}
        data-testid={testId}
        onClick={() => onChange(type)}
      >
        <Icon name={icon} size={16} color={type === value || !type ? undefined : cardKinds[type].mid} />
        {label}
      </button>
    ))}
  </div>
)
