interface LevelShimmerProps {
  /** 0 to 1, from the animation that fills the bar */
  progress: number
  color: string
}

/** A band of light that passes over a level bar while it grows. */
export function LevelShimmer({ progress, color }: LevelShimmerProps) {
  // the bar reaches from -1 to 1; the band starts at its left end and leaves it on the right
  const centre = 1.6 * progress - 0.3
  const stop = (place: number) => `${((place + 1) / 2) * 100}%`
  const clear = `color-mix(in srgb, ${color} 0%, transparent)`
  const band = `${clear} ${stop(centre - 0.35)}, rgb(255 255 255 / 75%) ${stop(centre)}, ${clear} ${stop(centre + 0.35)}`
  return (
    <span
      aria-hidden="true"
      style={{
        position: 'absolute',
        inset: 0,
        pointerEvents: 'none',
        background: `linear-gradient(90deg, ${band})`,
      }}
    />
  )
}
