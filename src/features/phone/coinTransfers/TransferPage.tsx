/*
 * Collects an amount and a remark for a transfer to an agent. The texts are kept in a form holder
 * that belongs to the page, and the fields write each change straight into it. Confirming goes
 * through the form, which checks the amount again and closes the page with the result. The wallet
 * is observed separately, only to show the balance.
 */
import { useRef } from 'react'
import { useHolder } from '@/core/holders'
import { type ScreenProps, usePageHolder } from '@/core/router'
import { AgentAvatar } from '@/shared/avatars/AgentAvatar'
import { microWallet } from '@/shared/microWallet'
import { PrimaryButton } from '@/ui/buttons'
import { type TextField, TextInput } from '@/ui/form/TextInput'
import { Icon } from '@/ui/Icon'
import { PageFrame } from '@/ui/PageFrame'
import styles from './TransferPage.module.css'
import { createTransferForm, NO_AMOUNT, readAmount } from './transferForm'

/** Lets the user choose how many virtual coins an agent gets. The chat that opens this page sends them. */
export default function TransferPage({ agentId, agentName, avatarUrl }: ScreenProps<'/dezIVTransfer'>) {
  const form = usePageHolder((page) => createTransferForm(page, agentId))
  // The amount stays the text that the user typed, so that unfinished input isn't changed while
  // typing.
  const amount = useHolder(form.amount)
  // Enables the button. The limit and the balance are left to `form.confirm`, which reports them
  // with a message of their own.
  const isAmount = readAmount(amount) !== undefined
  // An empty field is not an error yet: the button is disabled, but the balance stays visible.
  // Once there is text that is not a valid amount, the error takes the place of the balance.
  const isWrong = amount !== '' && !isAmount
  // Lets the Enter key move from the amount to the remark, and then leave the remark.
  const remarkField = useRef<TextField>(null)
  return (
    <PageFrame
      title="转账"
      testId="transfer"
      footer={
        <div className={styles.footer}>
          <PrimaryButton
            label="确认转账"
            glow={false}
            testId="transfer-confirm"
            onTap={isAmount ? () => void form.confirm() : undefined}
          />
        </div>
      }
    >
      <div className={styles.cards}>
        <section className={styles.receiver}>
          <AgentAvatar
            src={avatarUrl}
            name={agentName}
            size={66}
            radius={20}
            nameless="转"
            color="linear-gradient(135deg, #ffb45c, #ff8a3d)"
          />
          <h2>{agentName}</h2>
          <p>转账给对方</p>
        </section>
        <section className={styles.form}>
          <h3>转账虚拟币</h3>
          <div className={styles.amount}>
            <Icon name="toll" size={30} color="#ffa93a" />
            <TextInput
              value={amount}
              onChange={form.amount.set}
              label="转账虚拟币"
              hint="0"
              // a longer number is cut here, but is still refused as too high
              maxLength={12}
              invalid={isWrong}
              inputMode="numeric"
              enterKeyHint="next"
              onSubmit={() => remarkField.current?.focus()}
              autoFocus
              testId="transfer-amount"
            />
          </div>
          {isWrong ? (
            <p role="alert" className={`${styles.balance} ${styles.wrong}`}>
              <Icon name="error_outline" size={15} />
              {NO_AMOUNT}
            </p>
          ) : (
            <p className={styles.balance}>
              <Icon name="account_balance_wallet" size={15} />
              <Balance />
            </p>
          )}
          <TextInput
            ref={remarkField}
            value={useHolder(form.remark)}
            onChange={form.remark.set}
            label="转账说明"
            hint="添加转账说明，最多30个字"
            maxLength={30}
            enterKeyHint="done"
            // only the button sends coins, not the Enter key
            onSubmit={() => remarkField.current?.blur()}
            className={styles.remark}
            testId="transfer-remark"
          />
        </section>
        <p className={styles.terms}>
          <Icon name="info" size={16} />
          虚拟币仅用于澜汀微聊。确认后会先从钱包预扣；拒收或超时未处理会自动退回。
        </p>
      </div>
    </PageFrame>
  )
}

/**
 * Subscribes to the wallet on its own, apart from the state of the form.
 */
function Balance() {
  const { value, loading, error } = useHolder(microWallet.state)
  // A failed refresh hides even a known balance, because it may be outdated. During a new attempt,
  // the old value is shown again, or the loading text if there is none.
  if (error && !loading) return '余额以服务端校验为准'
  return value ? `可用 ${value.coinBalance} 虚拟币` : '余额加载中'
}
