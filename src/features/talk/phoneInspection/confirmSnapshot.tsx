/*
 * Asks the user to confirm an order in a bottom sheet that states its price. The sheet's buttons
 * close it with true or false, and the caller gets a plain boolean. Nothing is ordered here.
 */
import { aiPricing } from '@/shared/pricing'
import { assetUrl } from '@/ui/assetUrl'
import { PrimaryButton, SecondaryButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { AppBottomSheet, showAppSheet } from '@/ui/sheets'
import styles from './confirmSnapshot.module.css'

/** Shows what a snapshot costs, and asks the user to confirm. */
export async function confirmSnapshot(agentName: string, isRefresh: boolean): Promise<boolean> {
  // Both values are read once, before the sheet opens, so the price on an open sheet doesn't
  // change. The cost is shown only if no free turn is available.
  const { phoneInspectionFreeAvailable: isFree, phoneInspectionCost: cost } = aiPricing.get()
  const answer = await showAppSheet<boolean>(
    ({ close }) => (
      <AppBottomSheet
        title={isRefresh ? '刷新手机快照' : '生成手机快照'}
        subtitle={`${agentName} · 剧情内容`}
        padding="0 20px 20px"
      >
        <div className={styles.picture}>
          <CachedImageView
            src={assetUrl('assets/images/features/phone-inspection-pink-v3.png') ?? ''}
            eager
            errorView={<Icon name="phone_iphone" size={34} />}
          />
        </div>
        <p className={styles.price} data-free={isFree ? '' : undefined}>
          <Icon name={isFree ? 'card_giftcard' : 'bolt'} size={22} />
          <span>{isFree ? '每位用户可免费生成一次，失败或超时会返还次数' : '提交后冻结能量，失败或超时自动退回'}</span>
          <b>{isFree ? '首次免费' : `${cost} 能量`}</b>
        </p>
        <div className={styles.buttons}>
          <SecondaryButton label="取消" onTap={() => close(false)} />
          <PrimaryButton
            label={isRefresh ? '确认刷新' : '确认生成'}
            icon="auto_awesome"
            testId="confirm-snapshot"
            onTap={() => close(true)}
          />
        </div>
      </AppBottomSheet>
    ),
    { careful: true },
  )
  // Only the confirming button gives true. Comparing with true makes a missing answer count as a
  // refusal, so no energy is spent without a clear yes.
  return answer === true
}
