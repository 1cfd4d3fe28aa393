import { useHolder } from '@/core/holders'
import { haptic } from '@/platform/phone'
import { Icon } from '@/ui/Icon'
import { Spinner } from '@/ui/Spinner'
import type { ChatController } from '../../chatState'
import type { InspirationState } from '../../inspiration'
import { EnergyCostBadge } from '../EnergyCostBadge'
import styles from './InspirationPanel.module.css'

/** Suggests what the user could write next. */
export function InspirationPanel({ chat }: { chat: ChatController }) {
  const inspiration = useHolder(chat.inspiration)
  const isLoading = inspiration.status === 'loading'
  const generate = () => {
    haptic('selection')
    void chat.loadInspirations()
  }
  return (
    <section className={styles.panel} data-testid="inspiration-panel">
      <header className={styles.head}>
        <Icon name="tips_and_updates" size={18} color="#f8dfa6" />
        <h2>灵感生成</h2>
        <button
          type="button"
          className={styles.generate}
          disabled={isLoading}
          data-testid="inspiration-generate"
          onClick={generate}
        >
          {isLoading ? <Spinner size={14} color="currentColor" /> : <Icon name="auto_awesome" size={14} />}
          {isLoading ? '生成中…' : '生成灵感'}
        </button>
      </header>
      <div className={styles.cost}>
        <EnergyCostBadge label="灵感回复" accent="var(--gold)" isLong={false} />
      </div>
      <div className={styles.list}>
        <InspirationList inspiration={inspiration} onPick={chat.pickInspiration} />
      </div>
    </section>
  )
}

interface InspirationListProps {
  inspiration: InspirationState
  onPick: (text: string) => void
}

function InspirationList({ inspiration: { suggestions, status }, onPick }: InspirationListProps) {
  if (status === 'loading')
    return [0, 1, 2].map((row) => (
      <div key={row} className={styles.skeleton} aria-hidden="true">
        <i />
        <span />
      </div>
    ))
  if (status === 'error')
    return (
      <p className={styles.state} role="alert">
        <Icon name="error_outline" size={28} color="var(--error)" />
        生成失败，请重试
      </p>
    )
  if (suggestions.length === 0)
    return (
      <p className={styles.state}>
        <Icon name="tips_and_updates" size={30} color="color-mix(in srgb, var(--gold) 45%, transparent)" />
        点击右上角生成灵感
      </p>
    )
  return suggestions.map((suggestion, place) => (
    <button
      // biome-ignore lint/suspicious/noArrayIndexKey: suggestions may be equal, and their order never changes
      key={place}
      type="button"
      className={styles.item}
      style={{ animationDuration: `${place * 60 + 300}ms` }}
      data-testid="inspiration-item"
      onClick={() => onPick(suggestion)}
    >
      <span className={styles.number}>{place + 1}</span>
      <span className={styles.words}>{suggestion}</span>
      <Icon name="chevron_right" size={16} color="var(--text-dim)" />
    </button>
  ))
}
