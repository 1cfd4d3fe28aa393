import { useEffect } from 'react'
import { onAppLifecycle } from '@/core/appLife'
import { useHolder } from '@/core/holders'
import { homeBannersProvider } from '@/features/notices/systemNotices'
import { BannerCarousel } from '@/ui/media/BannerCarousel'
import { BannerSlide } from './BannerSlide'

/** The service's banners, loaded anew when they are a minute old and somebody looks again. */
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
