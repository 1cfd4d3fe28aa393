import { type ComponentProps, useEffect, useMemo, useRef } from 'react'
import type { MicroChat } from '../microChat'
import { ChatAvatar } from './ChatAvatar'
import { withExtras } from './withExtras'

/** So long after a tap a second one makes it a double tap. */
const DOUBLE_MS = 260

/** The second tap of two has its own meaning, so the first one waits for it. */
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

/** The agent's picture: a tap opens what is known of it, a double tap pokes it. */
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
