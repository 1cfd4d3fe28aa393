import type { ReactNode } from 'react'
import { apiErrorTextOr } from '@/core/api'
import { type AsyncHolder, useLoaded } from '@/core/holders'
import { router } from '@/core/router'
import { accentStyle } from '@/ui/accent'
import { RefreshFailedBanner } from '@/ui/PagedList'
import { ScrollArea } from '@/ui/scroll/ScrollArea'
import { LoadErrorView, LoadingView } from '@/ui/states'
import { GameHeaderButton } from './GameHeaderButton'
import styles from './GameLobbyPage.module.css'

interface GameLobbyPageProps<Home> {
  home: AsyncHolder<Home>
  title: string
  line: string
  backLabel: string
  accent: string
  /** the CSS background, by default a plain dark one */
  ground?: string
  /** at the right end of the header */
  actions?: ReactNode
  /** replaces the usual spinner */
  loading?: ReactNode
  failed: { text: string; retryLabel?: string }
  /** shown behind the header and the content, for example an animation */
  backdrop?: ReactNode
  /** stays visible at the lower edge */
  footer?: ReactNode
  testId?: string
  children: (home: Home) => ReactNode
}

/** Also shows that the lobby is loading or can't be loaded. There is always a back button. */
export function GameLobbyPage<Home>(props: GameLobbyPageProps<Home>) {
  const { home, title, line, backLabel, accent, ground, actions, loading, failed, backdrop, footer } = props
  const { value, error } = useLoaded(home)
  const retry = () => void home.refresh()
  return (
    <div className={styles.page} style={{ ...accentStyle(accent), background: ground }} data-testid={props.testId}>
      {backdrop}
      <ScrollArea onRefresh={home.refresh} className={styles.area}>
        <header className={styles.header}>
          <GameHeaderButton icon="arrow_back_ios_new" label={backLabel} onTap={() => void router.back()} />
          <div className={styles.names}>
            <h1>{title}</h1>
            <p>{line}</p>
          </div>
          {actions}
        </header>
        {value !== undefined ? (
          <>
            {Boolean(error) && <RefreshFailedBanner onRetry={retry} />}
            <main className={styles.content}>{props.children(value)}</main>
          </>
        ) : error ? (
          <LoadErrorView
            title={apiErrorTextOr(error, failed.text)}
            retryLabel={failed.retryLabel}
            onRetry={retry}
            testId="lobby-failed"
          />
        ) : (
          (loading ?? <LoadingView />)
        )}
      </ScrollArea>
      {value !== undefined && footer && <footer className={styles.footer}>{footer}</footer>}
    </div>
  )
}
