/*
 * A form for exchanging copper coins for energy at one to one. The text belongs to the caller:
 * typing and the share buttons both report a new text, and confirming reports a whole number.
 * Checking that number and paying are up to the caller too.
 */
import { useMemo } from 'react'
import { parseWhole } from '@/core/json'
import { MaxValueFormatter } from '@/ui/form/formatters'
import { TextInput } from '@/ui/form/TextInput'
import { Icon } from '@/ui/Icon'
import styles from './CopperExchangeCard.module.css'
import { EnergyActionButton, SectionCard, SectionTitle } from './controls'

interface CopperExchangeCardProps {
  /** The text in the field. */
  amount: string
  onAmount: (text: string) => void
  coins: number
  /**
   * The amount of an exchange that isn't confirmed yet, or 0. It can be entered again although its coins may be spent.
   */
  pendingAmount: number
  exchanging: boolean
  onExchange: (amount: number) => void
}

const SHARES = [
  [0.25, '25%'],
  [0.5, '50%'],
  [0.75, '75%'],
  [1, '全部'],
] as const

export function CopperExchangeCard(props: CopperExchangeCardProps) {
  const { amount, onAmount, coins, pendingAmount, exchanging, onExchange } = props
  // With 30 coins left and an unconfirmed exchange of 100, the limit is 100, so that the same
  // amount can be entered again.
  const most = Math.max(coins, pendingAmount)
  // The list is rebuilt when the limit changes, so other redraws give the field the same
  // formatter.
  const formatters = useMemo(() => [new MaxValueFormatter(most)], [most])
  // Runs for the button and for submitting the field. A blank field does nothing.
  const confirm = () => {
    // text that isn't a whole number counts as 0, which is refused with a message
    if (amount.trim()) onExchange(parseWhole(amount) ?? 0)
  }
  return (
    <SectionCard>
      <SectionTitle icon="currency_exchange" title="铜币兑换" />
      <p className={styles.rate}>兑换比率: 1 铜币 = 1 能量 · 可用 {coins} 铜币</p>
      <div className={styles.field}>
        <Icon name="paid" size={20} color="var(--coin)" />
        <TextInput
          value={amount}
          onChange={onAmount}
          hint={coins > 0 ? `输入兑换铜币数量 (1 - ${coins})` : '暂无可兑换的铜币'}
          inputMode="numeric"
          formatters={formatters}
          label="兑换铜币数量"
          onSubmit={confirm}
          testId="exchange-amount"
        />
      </div>
      <div className={styles.shares}>
        {SHARES.map(([share, label]) => (
          <button
            key={label}
            type="button"
            onClick={() => {
              // Shares are rounded down: half of 7 coins is 3. A quarter of 1 coin is 0, and then
              // the field stays as it is.
              const part = Math.trunc(coins * share)
              if (part > 0) onAmount(String(part))
            }}
          >
            {label}
          </button>
        ))}
      </div>
      <EnergyActionButton
        label={exchanging ? '兑换中...' : '确认兑换'}
        icon="currency_exchange"
        color="#c99730"
        busy={exchanging}
        onTap={confirm}
      />
    </SectionCard>
  )
}
