import type { ReactNode } from 'react'
import { LoadErrorView, LoadingView } from '@/ui/states'
import styles from './LoadedForm.module.css'

interface LoadedFormProps {
  phase: 'loading' | 'failed' | 'ready'
  /** why loading failed */
  errorText: string | undefined
  onRetry: () => void
  /** nothing can be changed while saving, because it would be lost */
  saving: boolean
  children: ReactNode
}

/** The content of a page with a form whose values must be loaded first. */
export function LoadedForm({ phase, errorText, onRetry, saving, children }: LoadedFormProps) {
  if (phase === 'loading') return <LoadingView />
  if (phase === 'failed') return <LoadErrorView title={errorText} retryLabel="重试" onRetry={onRetry} />
  return (
    <div className={styles.form} inert={saving}>
      {children}
    </div>
  )
}
