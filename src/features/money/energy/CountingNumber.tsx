/*
 * Animates a number by writing straight to the DOM, so that the steps don't redraw the component.
 */
import { useEffect, useRef } from 'react'
import { playFor } from '@/ui/painters/clock'
import { figureSize, groupThousands } from '@/ui/text/groupThousands'

/**
 * Fast at first, then slower: half of the time covers 0.875 of the way.
 */
const ease = (progress: number) => 1 - (1 - progress) ** 3

/** Counts up from 0 at first, then from the current number to each new value. */
export function CountingNumber({ value, className }: { value: number; className?: string }) {
  const sum = groupThousands(value)
  const text = useRef<HTMLSpanElement>(null)
  const shown = useRef(0)
  useEffect(() => {
    // If a new value arrives midway, the old run is stopped and the next starts at the number on
    // display. Going from 0 to 100, that is 88 at half time.
    const from = shown.current
    const playing = playFor(1000, (progress) => {
      shown.current = Math.round(from + (value - from) * ease(progress))
      if (text.current) text.current.textContent = groupThousands(shown.current)
    })
    return playing.stop
  }, [value])
  // Size and label use the final sum, so neither changes during the count.
  return (
    <span className={className} style={{ fontSize: figureSize(sum, 44, 254) }} role="img" aria-label={sum}>
      <span ref={text} aria-hidden>
        0
      </span>
    </span>
  )
}
