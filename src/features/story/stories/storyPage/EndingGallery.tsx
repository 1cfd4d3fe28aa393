import type { CSSProperties } from 'react'
import { ENDING_KINDS, type EndingKind, type EndingsSummary, type StoryEnding } from '@/shared/stories'
import { Icon } from '@/ui/Icon'
import styles from './EndingGallery.module.css'

interface EndingCellProps {
  kind: EndingKind
  /** The user's ending of this kind, if they have reached one. */
  reached: StoryEnding | undefined
  count: number
  total: number
}

function EndingCell({ kind, reached, count, total }: EndingCellProps) {
  const share = total > 0 ? Math.min(count / total, 1) : 0
  const title = reached?.title ? `「${reached.title}」` : kind.label
  return (
    <li
      className={styles.cell}
      style={{ '--kind': kind.color } as CSSProperties}
      data-reached={reached ? '' : undefined}
      data-testid={`ending-${kind.key}`}
    >
      <span className={styles.kind}>
        <Icon name={reached ? 'auto_stories' : 'lock'} size={15} />
        {kind.label} · {kind.mark}
      </span>
      <strong>{reached ? title : '还没有走到这里'}</strong>
      <span className={styles.track}>
        <i style={{ width: `${share * 100}%` }} />
      </span>
      <small>{total > 0 ? `${count} 人到过` : '还没有人到过'}</small>
    </li>
  )
}

/** All kinds of endings. Those that the user has reached are highlighted. */
export const EndingGallery = ({ endings }: { endings: EndingsSummary }) => (
  <ul className={styles.gallery}>
    {ENDING_KINDS.map((kind) => (
      <EndingCell
        key={kind.key}
        kind={kind}
        reached={endings.mine.find((ending) => ending.kind.key === kind.key)}
        count={endings.playersByKind.get(kind.key) ?? 0}
        total={endings.totalPlayers}
      />
    ))}
  </ul>
)
