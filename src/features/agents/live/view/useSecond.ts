import { useEffect, useState } from 'react'

/** Returns the current time, updated every second while the component is visible. */
export function useSecond(): number {
  const [now, setNow] = useState(Date.now)
  useEffect(() => {
    const tell = () => setNow(Date.now())
    // the component may have been hidden for a long time
    tell()
    const timer = setInterval(tell, 1000)
    return () => clearInterval(timer)
  }, [])
  return now
}
