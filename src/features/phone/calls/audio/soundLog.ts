const FULL = 32_768
/** Louder samples were probably clipped. */
const CLIPPED = 32_700

const decibels = (loudness: number) => (loudness > 0 ? 20 * Math.log10(loudness / FULL) : -120).toFixed(1)

/**
 * Logs about once a second how much sound the microphone delivers, and how loud it is. When an agent doesn't hear the
 * user, this shows whether the phone or the service is to blame.
 */
export function createSoundLog(write: (line: string) => void = console.debug) {
  const begin = () => ({ at: performance.now(), bytes: 0, squares: 0, peak: 0, zeros: 0, clipped: 0 })
  let sum = begin()

  return (frame: ArrayBuffer) => {
    sum.bytes += frame.byteLength
    for (const sample of new Int16Array(frame)) {
      const size = Math.abs(sample)
      sum.squares += size * size
      sum.peak = Math.max(sum.peak, size)
      if (size === 0) sum.zeros++
      if (size >= CLIPPED) sum.clipped++
    }
    const { at, bytes, squares, peak, zeros, clipped } = sum
    const milliseconds = Math.floor(performance.now() - at)
    if (milliseconds < 1000) return
    const samples = bytes / 2
    const percent = (count: number, digits: number) => ((100 * count) / samples).toFixed(digits)
    write(
      `[AI_CALL_PCM] bps=${(bytes / (milliseconds / 1000)).toFixed(0)} expected=32000` +
        ` rmsDb=${decibels(Math.sqrt(squares / samples))} peakDb=${decibels(peak)}` +
        ` zero=${percent(zeros, 1)}% clip=${percent(clipped, 2)}%`,
    )
    sum = begin()
  }
}
