import { useId } from 'react'
import styles from './drawings.module.css'

const OUTER_FLAME =
  'M12.6 2C13.4 5.2 12.4 7.6 10.5 9.6 8.6 11.6 6.5 13.3 6.5 16.3 6.5 19.5 9 22 12.2 22 15.4 22 18 19.5 18 16.2' +
  ' 18 12.6 15.8 10.8 15 7.6 14.3 9.3 13.5 10.2 12.6 10.6 13.4 8 13.5 4.8 12.6 2Z'
const INNER_FLAME =
  'M12.2 20C10.5 20 9.3 18.8 9.3 17.3 9.3 15.3 11.2 14.4 11.8 12.6 12.9 14.4 15 15.2 15 17.3 15 18.8 13.8 20 12.2 20Z'

interface ChatSparkFlameProps {
  /** from the tip down */
  colors: readonly string[]
  size?: number
}

export function ChatSparkFlamePainter({ colors, size = 15 }: ChatSparkFlameProps) {
  const id = useId()
  return (
    <svg className={styles.mark} width={size} height={size} viewBox="0 0 24 24" aria-hidden="true">
      <linearGradient id={id} gradientUnits="userSpaceOnUse" x1={0} y1={2} x2={0} y2={22}>
        {colors.map((color, at) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a color is identified by its position in the gradient
          <stop key={at} offset={at / Math.max(colors.length - 1, 1)} stopColor={color} />
        ))}
      </linearGradient>
      <path d={OUTER_FLAME} fill={`url(#${id})`} />
      <path d={INNER_FLAME} fill="#fff" fillOpacity={0.55} />
    </svg>
  )
}

interface AffectionRingProps {
  /** 0 to 1; beyond that the ring stays empty or full */
  progress: number
  size?: number
}

/** The ring around an avatar that fills clockwise from the top. */
export function AffectionRingPainter({ progress, size = 36 }: AffectionRingProps) {
  const ring = { cx: size / 2, cy: size / 2, r: size / 2 - 1.3, fill: 'none', strokeWidth: 2.6 }
  const filled = Math.min(Math.max(progress, 0), 1)
  return (
    <svg className={styles.mark} width={size} height={size} aria-hidden="true">
      <circle {...ring} stroke="#fff" strokeOpacity={20 / 255} />
      {filled > 0 && (
        <circle
          {...ring}
          stroke="var(--rose)"
          strokeLinecap="round"
          pathLength={1}
          strokeDasharray={filled < 1 ? `${filled} 1` : undefined}
          transform={`rotate(-90 ${size / 2} ${size / 2})`}
        />
      )}
    </svg>
  )
}

export interface CardPalette {
  readonly light: string
  readonly mid: string
  readonly deep: string
}

/** The tinted edge of a card, over the whole card. */
export function AgentCardBorderPainter({ light, mid, deep }: CardPalette) {
  const id = useId()
  return (
    <svg className={styles.fill} aria-hidden="true">
      <linearGradient id={id} gradientUnits="userSpaceOnUse" x1="0" y1="0" x2="100%" y2="100%">
        <stop offset={0} stopColor={light} />
        <stop offset={0.35} stopColor={mid} stopOpacity={0.35} />
        <stop offset={0.65} stopColor={deep} stopOpacity={0.15} />
        <stop offset={1} stopColor={mid} stopOpacity={0.7} />
      </linearGradient>
      <rect className={styles.cardBorder} rx={15.4} fill="none" stroke={`url(#${id})`} strokeWidth={1.2} />
    </svg>
  )
}
