import { type ReactNode, useEffect, useState } from 'react'

/** So long a page comes in. */
const EMPTY_MS = 320

/** Most talks are there before their page has come in: what says that they are loading would only hold them up. */
export function WhenSlow({ children }: { children: ReactNode }) {
  const [isSlow, setSlow] = useState(false)
  useEffect(() => {
    const patience = setTimeout(() => setSlow(true), EMPTY_MS)
    return () => clearTimeout(patience)
  }, [])
  return isSlow && children
}
