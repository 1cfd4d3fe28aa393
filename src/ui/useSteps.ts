import { useEffect, useState } from 'react'
import { afterPaint } from '@/core/afterPaint'

/**
 * For what would hold up a slow phone if it were drawn at once: answers 1 at first, and one more when each frame has
 * been painted, up to `last`.
 */
export function useSteps(last: number): number {
  const [step, setStep] = useState(1)
  useEffect(() => (step < last ? afterPaint(() => setStep(step + 1)) : undefined), [step, last])
  return step
}
