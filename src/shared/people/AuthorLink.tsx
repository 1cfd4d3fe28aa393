import type { ReactNode } from 'react'
import { router } from '@/core/router'
import { Tappable } from '@/ui/buttons'

interface AuthorLinkProps {
  userId: string
  name: string
  /** for people without a page, such as deleted accounts */
  isLinkable?: boolean
  className?: string
  children: ReactNode
}

/** Makes what it wraps (a picture, a name, a header) open that person's page. */
export function AuthorLink({ userId, name, isLinkable = true, className, children }: AuthorLinkProps) {
  const id = userId.trim()
  if (!id || !isLinkable)
    // it looks the same, and a tap goes to what lies below
    return (
      <span className={className} style={{ pointerEvents: 'none' }}>
        {children}
      </span>
    )
  const label = name.trim() ? `查看${name.trim()}的主页` : '查看用户主页'
  return (
    <Tappable label={label} className={className} onTap={() => void router.push('/authorPage', id)}>
      {children}
    </Tappable>
  )
}
