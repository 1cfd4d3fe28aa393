import { useSyncExternalStore } from 'react'
import { type AgeWords, formatAge } from './times'

function watchMinutes(renew: () => void) {
  const timer = setInterval(renew, 60_000)
  return () => clearInterval(timer)
}

interface AgeProps {
  time: Date
  words: AgeWords
  className?: string
}

/** "5分钟前". It is updated, because a page may stay open for a whole evening. */
export function Age({ time, words, className }: AgeProps) {
  const age = useSyncExternalStore(watchMinutes, () => formatAge(time, words))
  return <time className={className}>{age}</time>
}
