import { useEffect, useState } from 'react'
import { afterPaint } from '@/core/afterPaint'

/**
 * For content that would block a slow phone if it were rendered at once. Returns 1 at first, and one more after each
 * painted frame, up to `last`.
 */
export function useSteps(last: number): number {
  const [step, setStep] = useState(1)
  useEffect(() => (step < last ? afterPaint(() => setStep(step + 1)) : undefined), [step, last])
  return step
}
