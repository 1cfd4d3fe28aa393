import { type ComponentProps, useEffect, useMemo, useRef } from 'react'
import type { MicroChat } from '../microChat'
import { ChatAvatar } from './ChatAvatar'
import { withExtras } from './withExtras'

/** A second tap within this time makes a double tap. */
const DOUBLE_MS = 260

/** Delays a single tap until it is clear that it isn't the first half of a double tap. */
function useSingleOrDouble(onTap: () => void, onDoubleTap: () => void) {
  const newest = useRef({ onTap, onDoubleTap })
  newest.current = { onTap, onDoubleTap }
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined)
  useEffect(() => () => clearTimeout(timer.current), [])
  return useMemo(
    () => () => {
      if (timer.current === undefined) {
        timer.current = setTimeout(() => {
          timer.current = undefined
          newest.current.onTap()
        }, DOUBLE_MS)
        return
      }
      clearTimeout(timer.current)
      timer.current = undefined
      newest.current.onDoubleTap()
    },
    [],
  )
}

interface AgentFaceProps extends ComponentProps<typeof ChatAvatar> {
  chat: MicroChat
  className?: string
}

/** The agent's picture. A tap opens the agent's profile, a double tap pokes the agent. */
export function AgentFace({ chat, className, ...picture }: AgentFaceProps) {
  const tap = useSingleOrDouble(
    () => void chat.openInfo(),
    () => void withExtras(({ poke }) => poke(chat)),
  )
  return (
    <button
      type="button"
      className={className}
      aria-label={`${picture.name}的资料`}
      onClick={() => !chat.selection.isOn() && tap()}
    >
      <ChatAvatar {...picture} />
    </button>
  )
}
