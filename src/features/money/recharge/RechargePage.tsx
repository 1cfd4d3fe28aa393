/*
 * Shows the recharge screen around one recharge holder, which is created for the page and shared
 * by the amount choice and the pay bar. The balance decides what is visible: with a balance the
 * full content and the footer are drawn, without one a loading or an error view. The recharge
 * status only affects the notice and the pay bar.
 */
import { useRef } from 'react'
import { useHolder, useLoaded } from '@/core/holders'
import { router, usePageHolder } from '@/core/router'
import { haptic } from '@/platform/phone'
import { rechargeStatus } from '@/shared/recharge'
import { IconButton } from '@/ui/buttons'
import type { TextField } from '@/ui/form/TextInput'
import { RefreshFailedBanner } from '@/ui/PagedList'
import { PageFrame } from '@/ui/PageFrame'
import { LoadErrorView } from '@/ui/states'
import { AmountGrid, CustomAmountCard } from './AmountChoice'
import type { RechargeBalance } from './api'
import {
  CoinBalanceCard,
  CoinLoadingView,
  CopperToEnergyEntry,
  ExchangeRateStrip,
  RechargeNotice,
} from './RechargeBody'
import styles from './RechargePage.module.css'
import { RechargePayBar } from './RechargePayBar'
import { createRecharge, type Recharge } from './recharge'
import { askToOpenPayment, showCopperArrivedSheet, showRechargeNotes } from './sheets'

export default function RechargePage() {
  const recharge = usePageHolder((page) => {
    const recharge = createRecharge(page, { showArrival: showCopperArrivedSheet, askToOpen: askToOpenPayment })
    // Neither refresh is awaited, so the page can be drawn before the status and the channels are
    // known.
    void rechargeStatus.refresh()
    void recharge.channels.refresh()
    return recharge
  })
  // The balance is tested before loading and error. A failed reload therefore keeps the old
  // balance on screen under a banner, and the full error view needs both a missing balance and no
  // running load.
  const { value: balance, loading, error } = useLoaded(recharge.balance)
  const status = useHolder(rechargeStatus.state).value
  const retry = () => void recharge.balance.refresh()
  const openLedger = () => {
    haptic()
    void router.push('/assetLedger?asset=COPPER')
  }
  return (
    <PageFrame
      title="充值中心"
      actions={<IconButton icon="receipt_long_outlined" size={22} label="账单" onTap={openLedger} />}
      footer={balance && <RechargePayBar recharge={recharge} balance={balance} status={status} />}
    >
      {balance ? (
        <div className={styles.body}>
          {Boolean(error) && <RefreshFailedBanner onRetry={retry} />}
          <CoinBalanceCard balance={balance.balance} />
          <CopperToEnergyEntry
            onTap={() => {
              haptic()
              // Exchanging coins for energy changes the balance, so it is reloaded once the
              // promise of the push resolves.
              void router.push('/energyPage?tab=exchange').then(() => recharge.balance.refresh())
            }}
          />
          <RechargeNotice status={status} />
          <ExchangeRateStrip
            onInfo={() => {
              haptic('medium')
              void showRechargeNotes()
            }}
          />
          <h2 className={styles.heading}>选择充值金额</h2>
          <AmountChoice recharge={recharge} balance={balance} />
        </div>
      ) : loading ? (
        <CoinLoadingView />
      ) : (
        <LoadErrorView title="网络连接失败" message="请检查网络设置后重试" onRetry={retry} />
      )}
    </PageFrame>
  )
}

/**
 * Keeps the grid and the text field in step: an undefined preset means that the custom card is
 * chosen. Tapping the custom entry in the grid only focuses the field, and the field's onFocus
 * then calls chooseCustom.
 */
function AmountChoice({ recharge, balance }: { recharge: Recharge; balance: RechargeBalance }) {
  const { preset, customText } = useHolder(recharge.state)
  const field = useRef<TextField>(null)
  return (
    <>
      <AmountGrid
        doubledAmounts={balance.doubledAmounts}
        preset={preset}
        onPreset={(amount) => {
          recharge.choosePreset(amount)
          // Without this, the field would keep the focus although a preset is now chosen.
          field.current?.blur()
        }}
        onCustom={() => field.current?.focus()}
      />
      <CustomAmountCard
        text={customText}
        chosen={preset === undefined}
        onChange={recharge.typeAmount}
        onFocus={recharge.chooseCustom}
        field={field}
      />
    </>
  )
}
