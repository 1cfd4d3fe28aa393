import type { ReactNode } from 'react'
import { LoadErrorView, LoadingView } from '@/ui/states'
import styles from './LoadedForm.module.css'

interface LoadedFormProps {
  phase: 'loading' | 'failed' | 'ready'
  /** why it could not be loaded */
  errorText: string | undefined
  onRetry: () => void
  /** what is typed now would be lost: nothing can be changed */
  saving: boolean
  children: ReactNode
}

/** The content of a page on which something is changed that the service has to send first. */
export function LoadedForm({ phase, errorText, onRetry, saving, children }: LoadedFormProps) {
  if (phase === 'loading') return <LoadingView />
  if (phase === 'failed') return <LoadErrorView title={errorText} retryLabel="重试" onRetry={onRetry} />
  return (
    <div className={styles.form} inert={saving}>
      {children}
    </div>
  )
}
