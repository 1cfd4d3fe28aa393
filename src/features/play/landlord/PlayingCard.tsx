import type { CSSProperties } from 'react'
import styles from './PlayingCard.module.css'

const RANKS = ['3', '4', '5', '6', '7', '8', '9', '10', 'J', 'Q', 'K', 'A', '2']
// U+FE0E keeps phones from drawing these characters as emoji
const [STAR = '', ...SUITS] = ['★', '♠', '♥', '♣', '♦'].map((sign) => `${sign}\uFE0E`)
const SUIT_NAMES = ['黑桃', '红桃', '梅花', '方块']
const SMALL_JOKER = 52
const BIG_JOKER = 53

const isRed = (card: number) => (card < SMALL_JOKER ? card % 2 === 1 : card === BIG_JOKER)
const rankOf = (card: number) => RANKS[Math.floor(card / 4)] ?? ''

export function cardLabel(card: number): string {
  if (card >= SMALL_JOKER) return card === BIG_JOKER ? '大王' : '小王'
  return `${SUIT_NAMES[card % 4]}${rankOf(card)}`
}

/** The characters are below one another, because only a narrow strip of the card may be visible. */
const JokerIndex = ({ card }: { card: number }) => (
  <g className={styles.index}>
    {[...cardLabel(card)].map((sign, line) => (
      <text key={sign} x="8" y={34 + 27 * line} fontSize="26">
        {sign}
      </text>
    ))}
  </g>
)

function SuitIndex({ card }: { card: number }) {
  const rank = rankOf(card)
  // makes "10" as wide as the other ranks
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

interface PlayingCardProps {
  card: number
  width: number
  isSelected?: boolean
}

/** `card` is 0 to 51, sorted by rank and then by suit, or 52 and 53 for the jokers. */
export function PlayingCard({ card, width, isSelected }: PlayingCardProps) {
  const [Index, picture] = card < SMALL_JOKER ? [SuitIndex, SUITS[card % 4]] : [JokerIndex, STAR]
  return (
    <svg
      viewBox="0 0 100 140"
      className={styles.card}
      style={{ width, height: width * 1.4 }}
      data-red={isRed(card) ? '' : undefined}
      data-selected={isSelected ? '' : undefined}
      role="img"
      aria-label={cardLabel(card)}
    >
      <text x="50" y="91" fontSize="62" textAnchor="middle" opacity="0.14">
        {picture}
      </text>
      <Index card={card} />
      <g transform="rotate(180 50 70)">
        <Index card={card} />
      </g>
    </svg>
  )
}

interface FannedCardsProps {
  cards: readonly number[]
  width: number
  /** the part of a card that the next one covers, from 0 to 1 */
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

export const OpponentCards = ({ count }: { count: number }) => (
  <span className={styles.stack} role="img" aria-label={`还有 ${count} 张牌`}>
    <span className={styles.backs}>
      {Array.from({ length: Math.min(Math.max(count, 0), MOST_BACKS) }, (_, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: all backs are the same
        <svg key={place} viewBox="0 0 100 140" className={styles.back} aria-hidden="true">
          <rect x="11" y="11" width="78" height="118" rx="5" />
          <path d="M50 53 62 70 50 87 38 70Z" />
        </svg>
      ))}
    </span>
    <b data-few={count <= FEW ? '' : undefined}>{count}</b>
  </span>
)
