import 'lxgw-wenkai-lite-webfont/lxgwwenkailite-regular.css'
import type { ReactNode } from 'react'
import look from './mailLook.module.css'
import { TimeMailBackdrop } from './TimeMailBackdrop'

/** The ground of every page of the post office: its colors, its letter font and a quiet picture behind it all. */
export const MailPage = ({ children, testId }: { children: ReactNode; testId: string }) => (
  <div className={`${look.mail} ${look.page}`} data-testid={testId}>
    <TimeMailBackdrop />
    {children}
  </div>
)
