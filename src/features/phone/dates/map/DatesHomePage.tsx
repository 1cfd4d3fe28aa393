/*
 * Connects the logic from `createDatesHome` to the views of the three tabs. The page subscribes to
 * the holders, passes their values down and turns taps into calls on `city`. Home data is required
 * for the content, while the lobby only adds the offer and the weather, so the map works without
 * it.
 */
import { useHolder } from '@/core/holders'
import { router, usePageHolder } from '@/core/router'
import { CrossFade } from '@/ui/CrossFade'
import { NavigationBar } from '@/ui/NavigationBar'
import { RefreshFailedBanner } from '@/ui/PagedList'
import { LoadingView } from '@/ui/states'
import { homeDialogs } from '../invite/homeDialogs'
import { DateErrorView } from '../look/DateErrorView'
import { DatePage } from '../look/DatePage'
import { CityMapBackdrop, CityMapView } from './CityMap'
import { DateHomeHeader } from './DateHomeHeader'
import styles from './DatesHomePage.module.css'
import { createDatesHome } from './datesHome'
import { MemoryBookView, TripListView } from './lists'

export default function DatesHomePage() {
  // The logic is created for the page through `usePageHolder` and gets the dialogs as an argument.
  const city = usePageHolder((page) => createDatesHome(page, homeDialogs))
  const { value: home, loading, error } = useHolder(city.home.state)
  const { value: lobby } = useHolder(city.lobby.state)
  const tab = useHolder(city.tab)
  const isAnswering = useHolder(city.isAnswering)
  // The views expect callbacks without a result, so the promise is dropped here.
  const open = (id: string) => void city.openDate(id)

  // Checks for data before looking at `loading` or `error`. Once there is a value, a failed
  // refresh leaves the content in place and shows only the banner, while the full error view is
  // for a first load that failed.
  const draw = () => {
    if (!home)
      return loading ? (
        <LoadingView />
      ) : (
        <DateErrorView error={error} fallback="赴约地图暂时无法打开" onRetry={() => void city.reload()} />
      )
    if (tab === 'trips') return <TripListView home={home} onOpen={open} onRefresh={city.reload} />
    if (tab === 'memories') return <MemoryBookView memories={home.memories} onOpen={open} onRefresh={city.reload} />
    return (
      <CityMapView
        home={home}
        offer={lobby?.pendingOffer}
        isAnswering={isAnswering}
        onPlace={(location) => void city.invite(location)}
        onOpen={open}
        onAnswer={(isAccepted) => void city.answerOffer(isAccepted)}
      />
    )
  }
  // The fade is named after the tab, or "waiting" until home data exists. Its name thus changes
  // when the first data arrives and when the user switches tabs, but not on a refresh.
  return (
    <DatePage testId="dates" backdrop={<CityMapBackdrop />}>
      <DateHomeHeader
        tab={tab}
        active={home?.activeSession}
        weather={lobby?.weather}
        onBack={() => void router.back()}
        onContinue={open}
        onSettings={() => void city.editSettings()}
      />
      <main className={styles.body}>
        {home && Boolean(error) && !loading && <RefreshFailedBanner onRetry={() => void city.reload()} />}
        <CrossFade name={home ? tab : 'waiting'} ms={320}>
          {draw()}
        </CrossFade>
      </main>
      <footer className={styles.tabs}>
        <NavigationBar
          items={[
            { value: 'map', label: '地图', icon: 'map' },
            { value: 'trips', label: '行程', icon: 'luggage' },
            { value: 'memories', label: '回忆', icon: 'photo_album' },
          ]}
          value={tab}
          onChange={city.tab.set}
        />
      </footer>
    </DatePage>
  )
}
