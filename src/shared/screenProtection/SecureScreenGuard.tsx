import { type ReactNode, useEffect, useState } from 'react'
import { type AgentKind, screenProtection } from './screenProtection'

interface SecureScreenGuardProps {
  agentId: string
  kind?: AgentKind
  /** false while this part is out of view, such as the other pages of a feed */
  enabled?: boolean
  children: ReactNode
}

/**
 * Wrap this around everything that shows a single agent. It blocks screenshots if the agent's author has forbidden
 * them. Effects stop on a covered page, so screenshots are only blocked while the page is visible.
 */
export function SecureScreenGuard({ agentId, kind = 'ORDINARY', enabled = true, children }: SecureScreenGuardProps) {
  const key = `${kind}:${agentId}`
  const [protectedKey, setProtectedKey] = useState<string>()

  useEffect(() => {
    let isNewest = true
    screenProtection.isProtected(kind, agentId).then((isProtected) => {
      if (isNewest) setProtectedKey(isProtected ? `${kind}:${agentId}` : undefined)
    })
    return () => {
      isNewest = false
    }
  }, [kind, agentId])

  const holds = enabled && protectedKey === key
  useEffect(() => {
    if (!holds) return
    screenProtection.hold()
    return screenProtection.release
  }, [holds])

  return children
}
