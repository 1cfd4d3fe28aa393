import { type ReactNode, useEffect, useState } from 'react'

/** The duration of the animation that opens a page. */
const EMPTY_MS = 320

/** Shows a loading state only after a moment. Most conversations load while their page slides in. */
export function WhenSlow({ children }: { children: ReactNode }) {
  const [isSlow, setSlow] = useState(false)
  useEffect(() => {
    const patience = setTimeout(() => setSlow(true), EMPTY_MS)
    return () => clearTimeout(patience)
  }, [])
  return isSlow && children
}
