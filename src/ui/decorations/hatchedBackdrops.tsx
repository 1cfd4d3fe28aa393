import { useId } from 'react'
import styles from './drawings.module.css'

interface HatchingProps {
  color: string
  opacity: number
  /** distance of the lines along an edge */
  spacing: number
  /** rising lines start from the top left corner, falling ones from the bottom left one */
  rising?: boolean
}

/** Lines at 45° over the whole drawing. */
function Hatching({ color, opacity, spacing, rising }: HatchingProps) {
  const id = useId()
  // each tile also draws the tips of its neighbours' lines that reach over its corners
  const line = `M-1-1 ${spacing + 1} ${spacing + 1}M-1 ${spacing - 1} 1 ${spacing + 1}M${spacing - 1}-1 ${spacing + 1} 1`
  return (
    <>
      <pattern id={id} y={rising ? 0 : '100%'} width={spacing} height={spacing} patternUnits="userSpaceOnUse">
        <path d={line} transform={rising ? `matrix(1 0 0 -1 0 ${spacing})` : undefined} stroke={color} />
      </pattern>
      <rect width="100%" height="100%" fill={`url(#${id})`} opacity={opacity} />
    </>
  )
}

/** The header of the activity archive: violet hatching and a hairline below. */
export const HatchedHeaderPainter = () => (
  <svg className={styles.fill} aria-hidden="true">
    <Hatching color="var(--accent)" opacity={0.1} spacing={34} rising />
    <rect className={styles.headerLine} fill="#fff" fillOpacity={0.18} />
  </svg>
)

interface ChatSparkBackdropProps {
  baseColor: string
  sparkColor: string
  isDark: boolean
}

/** The spark's color falls from above, over faint lines. */
export function ChatSparkBackdropPainter({ baseColor, sparkColor, isDark }: ChatSparkBackdropProps) {
  const id = useId()
  return (
    <svg className={styles.fill} aria-hidden="true">
      <linearGradient id={id} gradientUnits="userSpaceOnUse" x2="0" y2="46%">
        <stop stopColor={sparkColor} stopOpacity={isDark ? 0.08 : 0.055} />
        <stop offset={1} stopColor={baseColor} stopOpacity={0} />
      </linearGradient>
      <rect width="100%" height="100%" fill={`url(#${id})`} />
      <Hatching color={sparkColor} opacity={isDark ? 0.035 : 0.025} spacing={46} />
    </svg>
  )
}
