import styles from './drawings.module.css'

type Point = readonly [x: number, y: number]

interface PolylineIconProps {
  /** width and height of the box in which the points are given */
  designSize: Point
  points: readonly Point[]
  strokeWidth: number
  color?: string
  /** size on the screen; each side stretches on its own, the line keeps the smaller scale */
  width: number
  height: number
}

export function PolylineIconPainter({ designSize, points, strokeWidth, color, width, height }: PolylineIconProps) {
  const [scaleX, scaleY] = [width / designSize[0], height / designSize[1]]
  return (
    <svg className={styles.mark} width={width} height={height} overflow="visible" aria-hidden="true">
      <polyline
        points={points.map(([x, y]) => `${x * scaleX},${y * scaleY}`).join(' ')}
        fill="none"
        stroke={color ?? 'currentColor'}
        strokeWidth={strokeWidth * Math.min(scaleX, scaleY)}
        strokeLinecap="round"
        strokeLinejoin="round"
      />
    </svg>
  )
}

interface MarkProps {
  /** the surrounding text color when left out */
  color?: string
}

export const ChevronDownIconPainter = ({ color }: MarkProps) => (
  <PolylineIconPainter
    designSize={[14, 14]}
    points={[
      [2.5, 5],
      [7, 9.5],
      [11.5, 5],
    ]}
    strokeWidth={2}
    color={color}
    width={13}
    height={13}
  />
)

/** The tail beside a message bubble; it points away from the bubble, its tip 4 below its top. */
export const BubbleTailPainter = ({ color, pointsRight }: MarkProps & { pointsRight: boolean }) => (
  <svg className={styles.mark} width={7} height={12} aria-hidden="true">
    <path d={pointsRight ? 'M0 0 7 4 0 12' : 'M7 0 0 4 7 12'} fill={color ?? 'currentColor'} />
  </svg>
)

/** The pointer under a map pin. */
export const PinPointerPainter = () => (
  <svg className={styles.mark} width={16} height={9} aria-hidden="true">
    <path d="M0 0H16L8 9" fill="#fff" />
  </svg>
)

/** Three dots inside the speech bubble icon. */
export const ChatTabDotsPainter = ({ dotColor }: { dotColor: string }) => (
  <svg className={styles.fill} viewBox="-0.5 -0.5 1 1" fill={dotColor} aria-hidden="true">
    {[-0.1846, 0, 0.1846].map((x) => (
      <circle key={x} cx={x} cy={-0.047} r={0.067} />
    ))}
  </svg>
)
