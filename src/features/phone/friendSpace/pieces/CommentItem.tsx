import { type ReactNode, useEffect, useRef } from 'react'
import { spaceComments } from '../spaceComments'

interface CommentItemProps {
  id: string
  className?: string
  children: ReactNode
}

/** A comment in a list. If the user has just sent it, the page scrolls to it. */
export function CommentItem({ id, className, children }: CommentItemProps) {
  const item = useRef<HTMLLIElement>(null)
  useEffect(() => {
    if (spaceComments.takeUnshown(id)) item.current?.scrollIntoView({ block: 'nearest', behavior: 'smooth' })
  }, [id])
  return (
    <li ref={item} className={className}>
      {children}
    </li>
  )
}
