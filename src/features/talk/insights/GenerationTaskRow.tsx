/*
 * Draws one row of the archive: the character, the state of the task, its kind and its time. Two
 * colors are at work, one for the kind and one for the status, each looked up in its own table.
 * The row only reports a tap, whatever the status, and leaves it to the caller to open the piece
 * or explain a failure.
 */
import type { CSSProperties } from 'react'
import { isTaskActive, type TaskStatus } from '@/shared/paidTasks'
import { assetUrl } from '@/ui/assetUrl'
import { Tappable } from '@/ui/buttons'
import { Icon, type IconName } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { ProgressLine } from '@/ui/ProgressLine'
import { ARCHIVE_FILTERS, type ArchiveEntry, archiveStatusLabel, archiveTimeLabel } from './archiveEntry'
import styles from './GenerationTaskRow.module.css'

/**
 * The record type demands a look for each status, so a new status can't be forgotten. Entries from
 * readArchiveEntry are never cancelled, as that status is read as queued.
 */
const STATUS_LOOKS: Record<TaskStatus, { icon: IconName; color: string }> = {
  queued: { icon: 'schedule', color: '#d4b46f' },
  running: { icon: 'autorenew', color: '#80c7ff' },
  succeeded: { icon: 'check_circle', color: '#77d7b2' },
  failed: { icon: 'error_outline', color: '#ff8f9b' },
  cancelled: { icon: 'block', color: 'var(--text-dim)' },
}

export function GenerationTaskRow({ entry, onOpen }: { entry: ArchiveEntry; onOpen: () => void }) {
  const { label, picture, icon, color } = ARCHIVE_FILTERS[entry.feature]
  const status = STATUS_LOOKS[entry.status]
  // Serves both as the placeholder of the avatar and as its replacement if the image fails.
  const person = (
    <span className={styles.person}>
      <Icon name="person" size={26} color={color} />
    </span>
  )
  // Stands in for the small picture if the kind has none, as with "all", or if the picture can't
  // be loaded.
  const drawing = <Icon name={icon} size={16} color={color} />
  // The cast is needed because CSSProperties doesn't know custom properties such as --kind. The
  // arrow at the end appears only for a finished piece, and the reason only for a failed one that
  // has a message.
  return (
    <Tappable className={styles.row} style={{ '--kind': color } as CSSProperties} onTap={onOpen}>
      <span className={styles.avatar}>
        <CachedImageView src={entry.avatarUrl} variant="thumb" placeholder={person} errorView={person} />
      </span>
      <span className={styles.words}>
        <span className={styles.line}>
          <b className={styles.name}>{entry.agentName}</b>
          <span className={styles.status} style={{ color: status.color }}>
            <Icon name={status.icon} size={15} />
            {archiveStatusLabel(entry)}
          </span>
        </span>
        <span className={styles.line}>
          <span className={styles.picture}>
            {picture ? <CachedImageView src={assetUrl(picture) ?? ''} eager errorView={drawing} /> : drawing}
          </span>
          <span className={styles.kind}>{label}</span>
          <span className={styles.time}>· {archiveTimeLabel(entry)}</span>
          {entry.status === 'succeeded' && <Icon name="chevron_right" size={18} color="var(--text-dim)" />}
        </span>
        {isTaskActive(entry) && <ProgressLine label="正在生成" height={3} color={color} />}
        {entry.status === 'failed' && entry.errorMessage && <span className={styles.reason}>{entry.errorMessage}</span>}
      </span>
    </Tappable>
  )
}
