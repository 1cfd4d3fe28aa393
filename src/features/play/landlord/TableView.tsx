/*
 * Draws the opponents, the bottom cards and the centre of the table. The centre holds one of three
 * things: the result, the current trick, or a text about whom the table is waiting for. The
 * components keep no state of their own. What they display comes from `shown`, and `match` serves
 * only to find the names of seats.
 */
import { AgentAvatar } from '@/shared/avatars/AgentAvatar'
import { TypingDots } from '@/ui/decorations/TypingDots'
import type { LandlordMatch } from './landlordMatch'
import { FannedCards, OpponentCards } from './PlayingCard'
import { nameOfSeat, type ShownSeat, type ShownTable } from './shownTable'
import styles from './TableView.module.css'

/**
 * The text is also the key of its paragraph, so a new line gets a new element, and a CSS animation
 * on it would start again. Without a line, the paragraph is left out.
 */
const SeatView = ({ seat }: { seat: ShownSeat }) => (
  <section className={styles.seat} data-acting={seat.isActing ? '' : undefined} data-testid="ddz-seat">
    <header>
      <span className={styles.avatar}>
        <AgentAvatar src={seat.avatarUrl} name={seat.name} size={34} color="rgb(0 0 0 / 35%)" icon="person" />
      </span>
      <strong>
        {seat.isLandlord && '👑'}
        {seat.name}
      </strong>
    </header>
    <OpponentCards count={seat.cardCount} />
    {seat.line && (
      <p key={seat.line.content} className={styles.line}>
        {seat.line.content}
        {seat.line.isTalking && <TypingDots />}
      </p>
    )}
  </section>
)

/** Marks the place for the cards that will be played. */
const DashedSlotPainter = () => (
  <svg className={styles.slot} aria-hidden="true">
    <rect width="100%" height="100%" rx="14" />
  </svg>
)

/**
 * The acting seat is the one that leads, since this text appears only without a trick. If the seat
 * has no name, a general word for the other side is used.
 */
function WaitingText({ match, shown }: Omit<TableViewProps, 'result'>) {
  const leader = nameOfSeat(match, shown.actingSeat) ?? '对方'
  return (
    <p className={styles.waiting}>
      <DashedSlotPainter />
      {shown.isBidding ? '等待叫地主' : `本轮由${leader}先出`}
    </p>
  )
}

interface TableViewProps {
  match: LandlordMatch
  shown: ShownTable
  /** replaces the cards once all moves have been shown */
  result: React.ReactNode
}

export function TableView({ match, shown, result }: TableViewProps) {
  // The end is checked before the trick, so the result replaces cards that are still set. Each
  // trick has its own key and therefore a new element. More than 12 cards are pushed closer
  // together: at a width of 40, the next card covers 27.2 pixels instead of 18.
  const { trick, bottom, hasEnded } = shown
  // Looks the seats up by name, so their order in `shown.seats` doesn't matter. A seat that isn't
  // found leaves its side empty.
  const [one, two] = ['SEAT_ONE', 'SEAT_TWO'].map((seat) => shown.seats.find((other) => other.seat === seat))
  return (
    <main className={styles.table}>
      <div className={styles.seats}>
        <div>{one && <SeatView seat={one} />}</div>
        <div data-mirrored>{two && <SeatView seat={two} />}</div>
      </div>
      {bottom.length > 0 && (
        <p className={styles.bottom}>
          底牌
          <FannedCards cards={bottom} width={30} overlap={0.18} />
        </p>
      )}
      <div className={styles.centre}>
        {hasEnded ? (
          result
        ) : trick ? (
          <div key={trick.key} className={styles.trick} data-testid="ddz-trick">
            <p>{nameOfSeat(match, trick.seat) ?? ''} 出</p>
            <FannedCards cards={trick.cards} width={40} overlap={trick.cards.length > 12 ? 0.68 : 0.45} />
          </div>
        ) : (
          <WaitingText match={match} shown={shown} />
        )}
      </div>
    </main>
  )
}
