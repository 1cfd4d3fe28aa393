import { assetUrl } from '@/ui/assetUrl'
import type { IconName } from '@/ui/Icon'

interface PlaceLook {
  readonly icon: IconName
  /** The position on the map, as a fraction of its width and height. */
  readonly x: number
  readonly y: number
  /** The phase of the animation, so that the places don't move in sync. */
  readonly phase: number
}

export const PLACES: Readonly<Record<string, PlaceLook>> = {
  CAFE: { icon: 'local_cafe', x: 0.08, y: 0.08, phase: 0.03 },
  BOOKSTORE: { icon: 'menu_book', x: 0.56, y: 0.05, phase: 0.17 },
  PARK: { icon: 'park', x: 0.7, y: 0.23, phase: 0.31 },
  AQUARIUM: { icon: 'water', x: 0.12, y: 0.3, phase: 0.44 },
  MALL: { icon: 'local_mall', x: 0.38, y: 0.25, phase: 0.5 },
  ARCADE: { icon: 'sports_esports', x: 0.43, y: 0.4, phase: 0.57 },
  NIGHT_MARKET: { icon: 'storefront', x: 0.7, y: 0.52, phase: 0.69 },
  CINEMA: { icon: 'theaters', x: 0.1, y: 0.61, phase: 0.81 },
  ROOFTOP: { icon: 'nightlight', x: 0.51, y: 0.7, phase: 0.93 },
}

export const placeImageFor = (code: string): string =>
  assetUrl(`assets/images/date_map/${code in PLACES ? code.toLowerCase() : 'cafe'}.webp`) ?? ''

const WEATHERS: Readonly<Record<string, IconName>> = {
  rain: 'umbrella',
  drizzle: 'umbrella',
  sunny: 'wb_sunny',
  cloudy: 'cloud',
  mist: 'blur_on',
  wind: 'air',
  sunset: 'wb_twilight',
}

export const weatherIconFor = (iconKey: string): IconName => WEATHERS[iconKey] ?? 'nights_stay'
