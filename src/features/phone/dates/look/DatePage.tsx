/*
 * Lays a page's content over its backdrop, inside the class that carries the shared look of the
 * date pages.
 */
import type { ReactNode } from 'react'
import look from './dateLook.module.css'

interface DatePageProps {
  /** the picture behind the page */
  backdrop: ReactNode
  children: ReactNode
  testId: string
}

export const DatePage = ({ backdrop, children, testId }: DatePageProps) => (
  <div className={`${look.dates} ${look.page}`} data-testid={testId}>
    {backdrop}
    {children}
  </div>
)
