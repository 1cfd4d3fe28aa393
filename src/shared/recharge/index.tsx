import { asyncHolder, stateHolder, type Watchable } from '@/core/holders'
import { type Page, router } from '@/core/router'
import { PrimaryButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { AppBottomSheet, showAppSheet } from '@/ui/sheets'
import { fetchRechargeStatus, type RechargeStatus } from './api'
import styles from './recharge.module.css'

export type { RechargeStatus } from './api'

const OPEN: RechargeStatus = { enabled: true, message: '' }

/** Never rejects. Without an answer, recharging counts as open, so that users can still pay. */
export async function checkRechargeStatus(timeout?: number): Promise<RechargeStatus> {
  let timer: ReturnType<typeof setTimeout> | undefined
  const late = new Promise<never>((_, fail) => {
    if (timeout) timer = setTimeout(() => fail(new Error(`no answer within ${timeout} ms`)), timeout)
  })
  try {
    return await Promise.race([fetchRechargeStatus(), late])
  } catch (error) {
    console.debug(`recharge status unavailable, failing open: ${error}`)
    return OPEN
  } finally {
    clearTimeout(timer)
  }
}

/** For pages that show the status. Until it is loaded recharging counts as open. */
export const rechargeStatus = asyncHolder(() => checkRechargeStatus())

export const showRechargeClosedSheet = (message: string): Promise<unknown> =>
  showAppSheet(({ close }) => (
    <AppBottomSheet floating padding="12px 20px 20px" testId="recharge-closed">
      <div className={styles.notice}>
        <span className={styles.emblem}>
          <Icon name="account_balance_wallet" size={28} />
        </span>
        <h2>充值暂时关闭</h2>
        <p>{message.trim() || '充值服务维护中，请稍后再试'}</p>
        <PrimaryButton label="我知道了" onTap={close} />
      </div>
    </AppBottomSheet>
  ))

const opening = stateHolder(false)
/** True while the service is asked whether recharging is open. Further taps are ignored then. */
export const rechargeOpening: Watchable<boolean> = opening

/**
 * Opens the recharge page. Returns true when the user has come back from it. If recharging is closed, this tells the
 * user and returns false.
 */
export async function openRechargeIfAvailable(page: Pick<Page, 'alive'>): Promise<boolean> {
  if (opening.get()) return false
  opening.set(true)
  const status = await checkRechargeStatus(3000).finally(() => opening.set(false))
  if (!page.alive) return false
  if (status.enabled) await router.push('/recharge')
  else await showRechargeClosedSheet(status.message)
  return status.enabled
}
