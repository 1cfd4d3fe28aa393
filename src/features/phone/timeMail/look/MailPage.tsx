import type { ReactNode } from 'react'
import { useLetterFont } from '@/ui/fonts/useLetterFont'
import look from './mailLook.module.css'
import { TimeMailBackdrop } from './TimeMailBackdrop'

/** The ground of every page of the post office: its colors, its letter font and a quiet picture behind it all. */
export function MailPage({ children, testId }: { children: ReactNode; testId: string }) {
  useLetterFont()
  return (
    <div className={`${look.mail} ${look.page}`} data-testid={testId}>
      <TimeMailBackdrop />
      {children}
    </div>
  )
}
