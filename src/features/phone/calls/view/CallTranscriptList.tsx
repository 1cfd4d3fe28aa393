import { useLayoutEffect, useRef } from 'react'
import { useHolder, type Watchable } from '@/core/holders'
import type { CallTranscriptLine } from '../transcript'
import styles from './CallTranscriptList.module.css'

interface CallTranscriptListProps {
  lines: Watchable<readonly CallTranscriptLine[]>
  agentName: string
  /** Whether the service is listening to the user. */
  isOpen: boolean
}

/** The list only follows new lines if it was scrolled to within this many pixels of its end. */
const NEAR_END = 56

export function CallTranscriptList({ lines, agentName, isOpen }: CallTranscriptListProps) {
  const all = useHolder(lines)
  const list = useRef<HTMLUListElement>(null)
  const isAtEnd = useRef(true)
  // after every render, because new text or an element above the list may have moved its end out of view
  useLayoutEffect(() => {
    if (list.current && isAtEnd.current) list.current.scrollTop = list.current.scrollHeight
  })
  if (all.length === 0 && !isOpen) return null
  if (all.length === 0)
    return <p className={styles.hint}>已经开启自动监听。直接说话即可，系统检测到你停止说话后会自动发送。</p>
  return (
    <section className={styles.card} data-testid="call-transcript">
      <h3>
        通话记录 <small>{all.length} 条</small>
      </h3>
      <ul
        ref={list}
        onScroll={({ currentTarget: { scrollHeight, scrollTop, clientHeight } }) => {
          isAtEnd.current = scrollHeight - scrollTop - clientHeight < NEAR_END
        }}
      >
        {all.map(({ key, isUsers, text }) => (
          <li key={key} data-user={isUsers ? '' : undefined}>
            <b>{isUsers ? '我' : agentName}</b>
            <span>{text}</span>
          </li>
        ))}
      </ul>
    </section>
  )
}
