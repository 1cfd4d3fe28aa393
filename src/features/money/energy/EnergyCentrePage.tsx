/*
 * The energy centre: balance, daily check-in, coin exchange and links to other ways of getting
 * energy. Opening the page starts a refresh, a watch for the next day, and a quiet renewal on
 * return to the app. The figures come from the shared `energyOverview`, while running actions and
 * an unconfirmed exchange come from `energyCentreState`. Its methods do the work, and the cards
 * redraw when these holders change.
 */
import { apiErrorTextOr } from '@/core/api'
import { onAppLifecycle, poller } from '@/core/appLife'
import { chinaDay } from '@/core/chinaTime'
import { stateHolder, useHolder, useLoaded } from '@/core/holders'
import { type Page, router, usePage, usePageHolder } from '@/core/router'
import { serviceTime } from '@/core/signing'
import { energyOverview } from '@/shared/energy'
import { openRechargeIfAvailable } from '@/shared/recharge'
import { TextButton } from '@/ui/buttons'
import { MenuGroupCard, MenuRow } from '@/ui/MenuRows'
import { RefreshFailedBanner } from '@/ui/PagedList'
import { PageFrame } from '@/ui/PageFrame'
import { LoadErrorView, LoadingView } from '@/ui/states'
import { CheckInCard } from './CheckInCard'
import { CopperExchangeCard } from './CopperExchangeCard'
import { AssetStatsRow, EnergyHeroCard } from './EnergyCards'
import styles from './EnergyCentrePage.module.css'
import { energyCentreState } from './energyCentre'

/** Reloads when a new day begins, because the user can check in again. */
function followDays(page: Page) {
  // The day in China by the service's clock, so the device's date and time zone don't matter.
  const today = () => chinaDay(serviceTime())
  let known = today()
  const renew = () => {
    // The new day is noted before the refresh, so the poller starts one refresh for it and not
    // another every 10 seconds if that one fails.
    known = today()
    return energyCentreState.refresh()
  }
  poller(page, { every: 10_000, followApp: true, when: () => known !== today(), tick: renew }).start()
}

/** For users who came to exchange coins, that card is above the check-in. */
export default function EnergyCentrePage({ isForExchange }: { isForExchange: boolean }) {
  const page = usePage()
  // The setup belongs to the page and isn't repeated on redraws. The holder it returns keeps the
  // text of the exchange field.
  const amount = usePageHolder((page) => {
    void energyCentreState.refresh()
    followDays(page)
    // meanwhile energy and coins may have been spent or bought elsewhere
    page.onClose(onAppLifecycle((life) => life === 'resumed' && void energyOverview.renewQuietly()))
    return stateHolder('')
  })
  const { value: overview, error } = useLoaded(energyOverview)
  const { checkingIn, exchanging, pending } = useHolder(energyCentreState.state)
  const amountText = useHolder(amount)
  const refresh = () => energyCentreState.refresh()

  async function exchange(number: number) {
    // The field is cleared after a successful exchange alone. Otherwise the amount stays, ready to
    // be sent again.
    if (await energyCentreState.exchangeCopperForEnergy(number)) amount.set('')
  }
  const draw = () => {
    // An error takes the whole page only while there is no overview. Later errors show as a banner
    // above the cards.
    if (!overview)
      return error ? (
        <LoadErrorView message={apiErrorTextOr(error, '请稍后重试')} retryLabel="重试" onRetry={() => void refresh()} />
      ) : (
        <LoadingView label="加载中..." />
      )
    // Built once and placed either above or below the exchange card, depending on `isForExchange`.
    const checkInCard = (
      <CheckInCard
        overview={overview}
        checkingIn={checkingIn}
        onCheckIn={() => void energyCentreState.checkInToday()}
      />
    )
    return (
      <div className={styles.cards}>
        {Boolean(error) && <RefreshFailedBanner onRetry={() => void refresh()} />}
        <EnergyHeroCard energy={overview.energy} />
        <AssetStatsRow coins={overview.accountBalance} hasCheckedIn={overview.hasClaimedToday} />
        {!isForExchange && checkInCard}
        <CopperExchangeCard
          amount={amountText}
          onAmount={amount.set}
          coins={overview.accountBalance}
          pendingAmount={pending?.amount ?? 0}
          exchanging={exchanging}
          onExchange={(number) => void exchange(number)}
        />
        {isForExchange && checkInCard}
        <MenuGroupCard>
          {/* users who came here because they had no energy may have no coins either */}
          <MenuRow
            icon="paid"
            title="充值铜币"
            subtitle="铜币可以兑换能量"
            onTap={() => void openRechargeIfAvailable(page)}
          />
          <MenuRow
            icon="video_library"
            title="推广视频"
            subtitle="上传推广视频，通过审核即可获得奖励"
            onTap={() => void router.push('/freeEnergy')}
          />
        </MenuGroupCard>
      </div>
    )
  }
  return (
    <PageFrame
      title="能量中心"
      actions={<TextButton label="明细" onTap={() => void router.push('/assetLedger')} />}
      onRefresh={refresh}
    >
      {draw()}
    </PageFrame>
  )
}
