/*
 * Opens a sheet with the billing rules of a chat and, if the user asks for it, goes on to the
 * ledger.
 */
import { router } from '@/core/router'
import { PrimaryButton, SecondaryButton } from '@/ui/buttons'
import { AppBottomSheet, showAppSheet } from '@/ui/sheets'
import { explainBilling } from '../billing'
import styles from './BillingExplanation.module.css'

/** Explains how tokens are billed in this chat, and what the next reply will cost. */
export async function showBillingExplanation(agentId: string): Promise<void> {
  // Worked out once on opening, so an open sheet keeps its numbers.
  const { prices, paragraphs } = explainBilling(agentId)
  const wantsLedger = await showAppSheet<boolean>(({ close }) => (
    <AppBottomSheet title="按量计费" subtitle={prices && `当前模型：${prices}`} testId="token-billing-explain-sheet">
      <div className={styles.text}>
        {paragraphs.map((paragraph) => (
          <p key={paragraph}>{paragraph}</p>
        ))}
      </div>
      <div className={styles.buttons}>
        <SecondaryButton label="查看明细" onTap={() => close(true)} />
        <PrimaryButton label="知道了" onTap={() => close()} />
      </div>
    </AppBottomSheet>
  ))
  // Only the ledger button closes with `true`. The other button gives no value, so the user stays
  // in the chat.
  if (wantsLedger) void router.push('/assetLedger')
}
