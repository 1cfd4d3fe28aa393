import { useEffect, useState } from 'react'

/** The time now, told anew each second while the component is in sight. */
export function useSecond(): number {
  const [now, setNow] = useState(Date.now)
  useEffect(() => {
    const tell = () => setNow(Date.now())
    // it may have been covered for long
    tell()
    const timer = setInterval(tell, 1000)
    return () => clearInterval(timer)
  }, [])
  return now
}
