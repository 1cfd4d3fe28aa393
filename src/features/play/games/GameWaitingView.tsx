/*
 * Fills the screen of a game that has no content to show yet, with a back button above either a
 * spinner or an error with a way to retry. The caller owns the state and the retrying.
 */
import { apiErrorTextOr } from '@/core/api'
import { router } from '@/core/router'
import type { FollowedState } from '@/shared/followRecord'
import { LoadErrorView, LoadingView } from '@/ui/states'
import { GameHeaderButton } from './GameHeaderButton'
import styles from './GameWaitingView.module.css'

interface GameWaitingViewProps {
  /**
   * `error` alone chooses the view, and `loading` only marks the error view as busy. While a retry
   * keeps the old error, the error view therefore stays instead of giving way to the spinner.
   */
  state: Pick<FollowedState<unknown>, 'error' | 'loading'>
  /** below the spinner */
  loadingText?: string
  failedText: string
  backLabel: string
  retryLabel?: string
  onRetry: () => void
}

/** Shown while a game is loading or can't be loaded. There is always a back button. */
export const GameWaitingView = (props: GameWaitingViewProps) => (
  <>
    <header className={styles.header}>
      <GameHeaderButton icon="arrow_back_ios_new" label={props.backLabel} onTap={() => void router.back()} />
    </header>
    {props.state.error ? (
      <LoadErrorView
        title={apiErrorTextOr(props.state.error, props.failedText)}
        retryLabel={props.retryLabel}
        busy={props.state.loading}
        onRetry={props.onRetry}
      />
    ) : (
      <LoadingView label={props.loadingText} />
    )}
  </>
)
