import { useId } from 'react'
import { assetUrl } from '@/ui/assetUrl'
import { easeOutBack } from '@/ui/curves'
import styles from './OpeningBrandEmblem.module.css'
import { BRAND_MARK, type LogoAnimationState } from './openingScene'

/** The logo's coordinates are for a square of this size. The lines are then enlarged by 4 %, the eyes are not. */
const SIDE = 2048
const LINES = { roof: 70, bubble: 58 }
const ROOF = 'M318 872C560 832 800 690 982 528 1164 690 1410 836 1648 884'
const BUBBLE =
  'M588 905C548 1030 520 1150 548 1222 570 1270 610 1300 650 1318L598 1462 790 1385C990 1420 1240 1400 1330 1320' +
  ' 1420 1240 1418 1080 1370 905'

interface PartialLineProps {
  path: string
  width: number
  /** how much of the path is drawn, from 0 to 1 */
  drawn: number
}

/** Draws the beginning of a path as one dash. The gap after it is longer than the rest of the path. */
const PartialLine = ({ path, width, drawn }: PartialLineProps) =>
  drawn > 0 && (
    <path d={path} strokeWidth={width} pathLength={1} strokeDasharray={drawn < 1 ? `${drawn} 2` : undefined} />
  )

/** The glowing tip of a line that is being drawn. It is a dash without length, which is drawn as a dot. */
function PenTip({ path, drawn }: { path: string; drawn: number }) {
  if (drawn <= 0.02 || drawn >= 0.98) return null
  const dot = { d: path, pathLength: 1, strokeDasharray: '0 2', strokeDashoffset: -drawn }
  return (
    <>
      <path {...dot} stroke="#FFE2A6" strokeOpacity={0.55} strokeWidth={0.1 * SIDE} style={blur(0.03)} />
      <path {...dot} stroke="#fff" strokeOpacity={0.95} strokeWidth={0.028 * SIDE} />
    </>
  )
}

/** `amount` is relative to the logo's size. */
const blur = (amount: number) => ({ filter: `blur(${amount * SIDE}px)` })

/** Roof and speech bubble, traced line by line over a warm glow. */
function LogoStrokePainter({ roofProgress, bubbleProgress, strokeOpacity, glow }: LogoAnimationState) {
  const id = useId()
  const lines = (thickness: number) => (
    <>
      <PartialLine path={ROOF} width={thickness * LINES.roof} drawn={roofProgress} />
      <PartialLine path={BUBBLE} width={thickness * LINES.bubble} drawn={bubbleProgress} />
    </>
  )
  return (
    <svg viewBox={`0 0 ${SIDE} ${SIDE}`} aria-hidden="true">
      <radialGradient id={`${id}halo`}>
        <stop stopColor="var(--gold)" stopOpacity={0.3} />
        <stop offset={1} stopColor="var(--gold)" stopOpacity={0} />
      </radialGradient>
      <linearGradient
        id={`${id}gold`}
        gradientUnits="userSpaceOnUse"
        x1={0.15 * SIDE}
        y1={0.2 * SIDE}
        x2={0.85 * SIDE}
        y2={0.78 * SIDE}
      >
        <stop stopColor="#FFF1CF" />
        <stop offset={0.5} stopColor="#F2C67E" />
        <stop offset={1} stopColor="#D4A24C" />
      </linearGradient>
      {glow > 0 && <circle cx={0.5 * SIDE} cy={0.49 * SIDE} r={0.62 * SIDE} fill={`url(#${id}halo)`} opacity={glow} />}
      <g transform="scale(1.04)" fill="none" strokeLinecap="round" strokeLinejoin="round">
        {glow > 0 && (
          <g stroke="var(--gold)" opacity={0.55 * glow} style={blur(0.035)}>
            {lines(1.8)}
          </g>
        )}
        {strokeOpacity > 0 && (
          <g opacity={strokeOpacity}>
            <g stroke={`url(#${id}gold)`}>{lines(1)}</g>
            <PenTip path={ROOF} drawn={roofProgress} />
            <PenTip path={BUBBLE} drawn={bubbleProgress} />
          </g>
        )}
      </g>
    </svg>
  )
}

/** Two eyes that pop in, a little beyond their size at first, and blink. */
function LogoEyesPainter({ eyesIn, blink, glow }: LogoAnimationState) {
  if (eyesIn <= 0) return null
  const size = easeOutBack(eyesIn)
  const [width, height] = [61 * size, 56 * size * (1 - 0.88 * blink)]
  return (
    <svg viewBox={`0 0 ${SIDE} ${SIDE}`} aria-hidden="true">
      {[884.5, 1171].map((x) => (
        <g key={x}>
          {glow > 0 && (
            <ellipse
              cx={x}
              cy={1026.5}
              rx={width + 0.02 * SIDE}
              ry={height + 0.02 * SIDE}
              fill="#F8DFA6"
              opacity={0.45 * glow}
              style={blur(0.03)}
            />
          )}
          <ellipse cx={x} cy={1026.5} rx={width} ry={height} fill="#F1C58E" />
        </g>
      ))}
    </svg>
  )
}

/** The logo at one moment of the animation. It fills the width of its parent. */
export const OpeningBrandEmblem = (logo: LogoAnimationState) => (
  <div className={styles.emblem}>
    <LogoStrokePainter {...logo} />
    {logo.markOpacity > 0 && (
      <img className={styles.mark} src={assetUrl(BRAND_MARK)} style={{ opacity: logo.markOpacity }} alt="" />
    )}
    <LogoEyesPainter {...logo} />
  </div>
)
