import type { ReactNode } from 'react'
import { router } from '@/core/router'
import { Tappable } from '@/ui/buttons'

interface AuthorLinkProps {
  userId: string
  name: string
  /** false for people without a page, such as deleted accounts */
  isLinkable?: boolean
  className?: string
  children: ReactNode
}

/** Opens the person's page when its content is tapped, for example a picture or a name. */
export function AuthorLink({ userId, name, isLinkable = true, className, children }: AuthorLinkProps) {
  const id = userId.trim()
  if (!id || !isLinkable)
    // taps go to the element below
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
