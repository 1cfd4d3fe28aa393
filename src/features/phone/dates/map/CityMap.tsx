/*
 * Draws the city map with a marker for each place it knows, and below it at most one card: a
 * pending offer or the active date. Data comes in through props and taps go out through callbacks,
 * so the page decides what happens next. The backdrop is a separate component because it lies
 * behind the whole page, also when another tab is shown.
 */
import type { CSSProperties } from 'react'
import { assetUrl } from '@/ui/assetUrl'
import { ActionButton, Tappable } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { DateAvatar } from '../look/pieces'
import { PLACES } from '../places'
import {
  type DateLocation,
  type DateMapHome,
  type DateOffer,
  formatTripTime,
  tripStatusLabel,
  weatherText,
} from '../records/home'
import styles from './CityMap.module.css'

export const CityMapBackdrop = () => (
  <div className={styles.backdrop} aria-hidden="true">
    <CachedImageView
      src={assetUrl('assets/images/date_map/city_map.webp') ?? ''}
      width="100%"
      height="100%"
      eager
      className={styles.city}
    />
  </div>
)

interface CityMapViewProps {
  /**
   * Supplies the places and the active date. The offer comes separately because it belongs to the
   * lobby, which loads on its own.
   */
  home: DateMapHome
  offer: DateOffer | undefined
  /**
   * True while an answer to the offer is on its way.
   */
  isAnswering: boolean
  onPlace: (location: DateLocation) => void
  onOpen: (id: string) => void
  onAnswer: (isAccepted: boolean) => void
}

/**
 * An offer takes precedence over the active date, whose card returns once the offer is gone.
 * `data-bottom` names the card in use for the stylesheet and must follow the same order as the
 * choice further down.
 */
export function CityMapView({ home, offer, isAnswering, onPlace, onOpen, onAnswer }: CityMapViewProps) {
  const { locations, activeSession } = home
  return (
    <div className={styles.map} data-bottom={offer ? 'offer' : activeSession ? 'date' : undefined}>
      <div className={styles.room}>
        <svg className={styles.trail} viewBox="0 0 100 100" preserveAspectRatio="none" aria-hidden="true">
          <path d="M23 25C42 31 74 39 77 49C72 62 48 72 37 83" />
          <path d="M23 25C42 31 74 39 77 49C72 62 48 72 37 83" />
        </svg>
        {locations.map((location) => (
          <PlaceMarker key={location.code} location={location} onTap={() => onPlace(location)} />
        ))}
      </div>
      {offer ? (
        <DateOfferCard offer={offer} isBusy={isAnswering} onAnswer={onAnswer} />
      ) : (
        activeSession && (
          <Tappable className={styles.active} testId="active-date" onTap={() => onOpen(activeSession.id)}>
            <DateAvatar src={activeSession.agentAvatarUrl} size={42} />
            <span className={styles.words}>
              <b>
                {activeSession.agentName} · {activeSession.locationName}
              </b>
              <small>{tripStatusLabel(activeSession.status)}</small>
            </span>
            <Icon name="chevron_right" size={22} />
          </Tappable>
        )
      )}
    </div>
  )
}

/**
 * Places one tappable marker. The label states name and energy cost, as the marker itself shows
 * only the name.
 */
function PlaceMarker({ location, onTap }: { location: DateLocation; onTap: () => void }) {
  const { code, name, energyCost, accent } = location
  // `code` comes from the loaded data, so it may be one that `PLACES` doesn't list.
  const place = PLACES[code]
  // the map has no position for this place
  if (!place) return null
  // Hands position, animation phase and color to the stylesheet as custom properties. The park,
  // for example, gets `--x` 0.7 and `--y` 0.23, which are fractions and not percentages. The cast
  // is needed because `CSSProperties` has no keys for custom properties.
  const style = { '--x': place.x, '--y': place.y, '--phase': place.phase, '--tone': accent } as CSSProperties
  return (
    <Tappable
      className={styles.place}
      style={style}
      label={`${name}，${energyCost}能量`}
      testId={`place-${code}`}
      onTap={onTap}
    >
      <span className={styles.badge}>
        <Icon name={place.icon} size={18} />
      </span>
      <span className={styles.name}>{name}</span>
    </Tappable>
  )
}

interface DateOfferCardProps {
  offer: DateOffer
  isBusy: boolean
  onAnswer: (isAccepted: boolean) => void
}

/**
 * While an answer is being sent, the accept button is marked busy and the decline button loses its
 * handler, so the user can't give the opposite answer meanwhile. The accept button shows the
 * spinner for both answers.
 */
function DateOfferCard({ offer, isBusy, onAnswer }: DateOfferCardProps) {
  const { agentName, agentAvatarUrl, locationName, invitationNote, scheduledTime, weather } = offer
  return (
    <section className={styles.offer} data-testid="date-offer">
      <span className={styles.inviter}>
        <DateAvatar src={agentAvatarUrl} size={48} />
        <Icon name="favorite" size={12} />
      </span>
      <div className={styles.words}>
        <b>
          {agentName} · {locationName}
        </b>
        <p>{invitationNote}</p>
        <small>
          {formatTripTime(scheduledTime)} · {weatherText(weather)}
        </small>
      </div>
      <div className={styles.answers}>
        <ActionButton
          className={styles.accept}
          label="接受邀约"
          title="接受邀约"
          busy={isBusy}
          spinnerSize={17}
          onTap={() => onAnswer(true)}
        >
          <Icon name="check" size={20} />
        </ActionButton>
        <ActionButton
          className={styles.decline}
          label="暂不赴约"
          title="暂不赴约"
          onTap={isBusy ? undefined : () => onAnswer(false)}
        >
          <Icon name="close" size={18} />
        </ActionButton>
      </div>
    </section>
  )
}
