/*
 * Offers the amounts for a recharge: a grid of preset tiles and a card for an amount of the user's
 * own. Neither part stores the choice. The parent passes it in and hears of changes through the
 * callbacks, so it has to keep the grid's `preset` and the card's `chosen` in agreement. The coins
 * shown are computed from the amount on each drawing.
 */
import type { CSSProperties, RefObject } from 'react'
import { type TextField, TextInput } from '@/ui/form/TextInput'
import { Icon } from '@/ui/Icon'
import { groupThousands } from '@/ui/text/groupThousands'
import styles from './AmountChoice.module.css'
import { coinsFor, isDoubled, MoneyFormatter, PRESET_AMOUNTS, parseCustomAmount } from './amounts'

interface AmountGridProps {
  /**
   * Presets that currently give twice the coins. They get a ribbon, and their normal number of
   * coins is crossed out.
   */
  doubledAmounts: ReadonlySet<number>
  /** Undefined while the user enters another amount. */
  preset: number | undefined
  onPreset: (amount: number) => void
  /**
   * The tile just reports the tap. Moving on to the input field is up to the parent.
   */
  onCustom: () => void
}

/**
 * Exactly one tile is marked as pressed if `preset` is one of the listed amounts or undefined,
 * since undefined marks the custom tile. That tile takes the place after the last preset, so
 * `--place` continues without a gap.
 */
export const AmountGrid = ({ doubledAmounts, preset, onPreset, onCustom }: AmountGridProps) => (
  <div className={styles.choice}>
    <div className={styles.grid}>
      {PRESET_AMOUNTS.map((amount, place) => {
        // Decided separately for each amount, so doubled and normal tiles can stand side by side.
        const doubled = isDoubled(amount, doubledAmounts)
        return (
          <button
            key={amount}
            type="button"
            className={styles.tile}
            style={{ '--place': place } as CSSProperties}
            aria-pressed={amount === preset}
            data-testid={`recharge-amount-${amount}`}
            onClick={() => onPreset(amount)}
          >
            {doubled && (
              <span className={styles.corner}>
                <span className={styles.ribbon}>首充×2</span>
              </span>
            )}
            <strong>¥{amount}</strong>
            <span className={styles.coins}>
              <i>
                <Icon name="paid" size={13} color="var(--coin)" />
              </i>
              {doubled ? (
                <>
                  <s>{groupThousands(coinsFor(amount, false))}</s>
                  <b>{groupThousands(coinsFor(amount, true))}</b>
                </>
              ) : (
                `${groupThousands(coinsFor(amount, false))} 铜币`
              )}
            </span>
            {amount === preset && (
              <span className={styles.check}>
                <Icon name="check" size={12} />
              </span>
            )}
          </button>
        )
      })}
      <button
        type="button"
        className={styles.tile}
        style={{ '--place': PRESET_AMOUNTS.length } as CSSProperties}
        aria-pressed={preset === undefined}
        data-testid="recharge-amount-custom"
        onClick={onCustom}
      >
        <Icon name="edit" size={22} />
        <span className={styles.custom}>自定义</span>
      </button>
    </div>
  </div>
)

interface CustomAmountCardProps {
  /**
   * The text as typed, not a number, so that unfinished input such as "12." can stay in the field.
   */
  text: string
  /**
   * Affects the card's look only. The field can be used either way, and focusing it calls
   * `onFocus`, where the parent can switch to the custom amount.
   */
  chosen: boolean
  onChange: (text: string) => void
  onFocus: () => void
  /**
   * Handed in by the parent, which can thereby reach the input from outside the card.
   */
  field: RefObject<TextField | null>
}

/**
 * Created once, so the input gets the same list on each drawing.
 */
const MONEY = [new MoneyFormatter()]

/**
 * Shows the typed amount with a preview of its coins. The preview's key is the number of coins, so
 * React replaces the element whenever that number changes, and keeps it when a different text
 * gives the same coins.
 */
export function CustomAmountCard({ text, chosen, onChange, onFocus, field }: CustomAmountCardProps) {
  // Text that is no valid amount counts as 0, which hides the preview. The preview never shows
  // doubled coins, as `false` is passed whatever the amount.
  const coins = coinsFor(parseCustomAmount(text) ?? 0, false)
  return (
    <section className={styles.card} data-chosen={chosen ? '' : undefined}>
      <p>自定义金额</p>
      <div className={styles.row}>
        <span className={styles.yuan}>¥</span>
        <TextInput
          ref={field}
          value={text}
          onChange={onChange}
          onFocus={onFocus}
          hint="输入金额"
          inputMode="decimal"
          formatters={MONEY}
          label="自定义金额"
          testId="recharge-custom"
        />
        {coins > 0 && (
          <span key={coins} className={styles.preview}>
            <Icon name="paid" size={14} />
            {groupThousands(coins)}
          </span>
        )}
      </div>
    </section>
  )
}
