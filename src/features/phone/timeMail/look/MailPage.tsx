import type { ReactNode } from 'react'
import { useLetterFont } from '@/ui/fonts/useLetterFont'
import look from './mailLook.module.css'
import { TimeMailBackdrop } from './TimeMailBackdrop'

/** The frame of all pages of the post office, with their colors, font and background. */
export function MailPage({ children, testId }: { children: ReactNode; testId: string }) {
  useLetterFont()
  return (
    <div className={`${look.mail} ${look.page}`} data-testid={testId}>
      <TimeMailBackdrop />
      {children}
    </div>
  )
}
