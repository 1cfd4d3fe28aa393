import type { CSSProperties } from 'react'
import styles from './PlayingCard.module.css'

const RANKS = ['3', '4', '5', '6', '7', '8', '9', '10', 'J', 'Q', 'K', 'A', '2']
// the selector keeps phones from drawing them as emoji
const SUITS = ['♠', '♥', '♣', '♦'].map((suit) => `${suit}\uFE0E`)
const SUIT_NAMES = ['黑桃', '红桃', '梅花', '方块']
const SMALL_JOKER = 52
const BIG_JOKER = 53

const isRed = (card: number) => (card < SMALL_JOKER ? card % 2 === 1 : card === BIG_JOKER)
const rankOf = (card: number) => RANKS[Math.floor(card / 4)] ?? ''

export function cardLabel(card: number): string {
  if (card >= SMALL_JOKER) return card === BIG_JOKER ? '大王' : '小王'
  return `${SUIT_NAMES[card % 4]}${rankOf(card)}`
}

function CornerIndex({ card }: { card: number }) {
  const rank = rankOf(card)
  // as wide as the others
  const size = rank.length > 1 ? { fontSize: 30, textLength: 23, lengthAdjust: 'spacingAndGlyphs' } : { fontSize: 36 }
  return (
    <g className={styles.index}>
      <text x="9" y="40" {...size}>
        {rank}
      </text>
      <text x="9" y="68" fontSize="26">
        {SUITS[card % 4]}
      </text>
    </g>
  )
}

const SuitFace = ({ card }: { card: number }) => (
  <>
    <text x="50" y="91" fontSize="62" textAnchor="middle" opacity="0.14">
      {SUITS[card % 4]}
    </text>
    <CornerIndex card={card} />
    <g transform="rotate(180 50 70)">
      <CornerIndex card={card} />
    </g>
  </>
)

const JokerFace = ({ card }: { card: number }) => (
  <>
    <text x="10" y="24" fontSize="15" letterSpacing="1">
      JOKER
    </text>
    {card === BIG_JOKER && (
      <g className={styles.rays}>
        {[0, 60, 120, 180, 240, 300].map((angle) => (
          <path key={angle} d="M56 40h5" transform={`rotate(${angle} 50 40)`} />
        ))}
      </g>
    )}
    <text x="50" y="76" fontSize="30" fontWeight="700" textAnchor="middle">
      {card === BIG_JOKER ? '大' : '小'}
    </text>
    <text x="50" y="108" fontSize="30" fontWeight="700" textAnchor="middle">
      王
    </text>
  </>
)

interface PlayingCardProps {
  card: number
  width: number
  isSelected?: boolean
}

/** The face of a card, by its number in the game. */
export const PlayingCard = ({ card, width, isSelected }: PlayingCardProps) => (
  <svg
    viewBox="0 0 100 140"
    className={styles.card}
    style={{ width, height: width * 1.4 }}
    data-red={isRed(card) ? '' : undefined}
    data-selected={isSelected ? '' : undefined}
    role="img"
    aria-label={cardLabel(card)}
  >
    {card < SMALL_JOKER ? <SuitFace card={card} /> : <JokerFace card={card} />}
  </svg>
)

interface FannedCardsProps {
  cards: readonly number[]
  width: number
  /** the share of a card that the next one covers */
  overlap: number
}

export const FannedCards = ({ cards, width, overlap }: FannedCardsProps) => (
  <span className={styles.fan} style={{ '--overlap': `${-width * overlap}px` } as CSSProperties}>
    {cards.map((card) => (
      <PlayingCard key={card} card={card} width={width} />
    ))}
  </span>
)

const MOST_BACKS = 6
const FEW = 2

/** What an opponent still holds. */
export const OpponentCards = ({ count }: { count: number }) => (
  <span className={styles.stack} role="img" aria-label={`还有 ${count} 张牌`}>
    <span className={styles.backs}>
      {Array.from({ length: Math.min(Math.max(count, 0), MOST_BACKS) }, (_, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: one back is like the other
        <svg key={place} viewBox="0 0 100 140" className={styles.back} aria-hidden="true">
          <rect x="11" y="11" width="78" height="118" rx="5" />
          <path d="M50 53 62 70 50 87 38 70Z" />
        </svg>
      ))}
    </span>
    <b data-few={count <= FEW ? '' : undefined}>{count}</b>
  </span>
)
