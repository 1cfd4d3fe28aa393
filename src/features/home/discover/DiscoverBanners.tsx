import { useEffect } from 'react'
import { onAppLifecycle } from '@/core/appLife'
import { useHolder } from '@/core/holders'
import { homeBannersProvider } from '@/features/notices/systemNotices'
import { BannerCarousel } from '@/ui/media/BannerCarousel'
import { BannerSlide } from './BannerSlide'

/** Banners from the service. When the user returns, they are loaded again if they are older than a minute. */
export function DiscoverBanners() {
  const { value } = useHolder(homeBannersProvider.state)
  useEffect(() => {
    homeBannersProvider.refreshIfDue()
    return onAppLifecycle((state) => {
      if (state === 'resumed') homeBannersProvider.refreshIfDue()
    })
  }, [])
  return (
    <BannerCarousel banners={value} keyOf={(banner) => banner.id}>
      {(banner) => <BannerSlide banner={banner} />}
    </BannerCarousel>
  )
}
