/*
 * Draws one chat of the export list from its reference and from the exporter's progress. There is
 * a single progress for all rows, so each row compares the running export's key with its own to
 * choose between the button and the count. Missing details, such as the name, start time, picture
 * or an unlisted reason, are replaced by general ones, so a chat with little data still makes a
 * full row.
 */
import type { CSSProperties } from 'react'
import { delistedAgentName } from '@/shared/delistedChats'
import type { ConversationRef } from '@/shared/records/references'
import { SecondaryButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { Spinner } from '@/ui/Spinner'
import { formatDate } from '@/ui/text/times'
import styles from './ChatExportItem.module.css'
import { type ExportProgress, exportKeyOf, exportWaitLabel } from './chatExport'

interface ChatExportItemProps {
  chat: ConversationRef
  /** The page was opened for this chat. */
  isWanted: boolean
  /**
   * Of the exporter as a whole, not of this chat.
   */
  progress: ExportProgress
  onExport: () => void
}

export function ChatExportItem({ chat, isWanted, progress, onExport }: ChatExportItemProps) {
  const { kind, agentId, firstMessage = '', reason, name } = chat
  // The count and the wait belong to the running export, so they are shown only in the row whose
  // key matches.
  const { exportingKey, readCount, waitSeconds } = progress
  // There are three cases. With no export running, the button can be tapped. If this chat is being
  // exported, the count takes the button's place. If another one is, the button stays but has no
  // tap handler, so a second export can't be started from here.
  const isExporting = exportingKey === exportKeyOf(chat)
  // The kind is part of it, so chats of different kinds with the same agent id stay distinct.
  const id = `${kind}-${agentId}`
  return (
    <li className={styles.card} data-wanted={isWanted ? '' : undefined} data-testid={`chat-export-item-${id}`}>
      <div className={styles.row}>
        <ExportAgentAvatar avatarUrl={chat.avatarUrl} />
        <div className={styles.words}>
          <p className={styles.head}>
            <strong className={styles.name} data-unknown={name?.trim() ? undefined : ''}>
              {delistedAgentName(chat)}
            </strong>
            <DelistReasonChip reason={reason} />
          </p>
          <p className={styles.start}>{startText(chat.startedAt)}</p>
          {firstMessage.trim() && <p className={styles.first}>{firstMessage.replace(/\n/g, ' ')}</p>}
        </div>
        <div className={styles.action}>
          {isExporting ? (
            <p className={styles.progress} role="status">
              <Spinner size={18} color="var(--accent-light)" />
              已读取 {readCount} 条
            </p>
          ) : (
            <SecondaryButton
              label="导出"
              height={34}
              expand={false}
              color="var(--accent-light)"
              testId={`chat-export-button-${id}`}
              onTap={exportingKey === undefined ? onExport : undefined}
            />
          )}
        </div>
      </div>
      {isExporting && waitSeconds > 0 && (
        <p className={styles.waiting} data-testid={`chat-export-waiting-${id}`}>
          {exportWaitLabel(waitSeconds)}
        </p>
      )}
    </li>
  )
}

const startText = (time: Date | undefined): string => (time ? `${formatDate(time)} 开始` : '开始时间未知')

function ExportAgentAvatar({ avatarUrl = '' }: { avatarUrl?: string }) {
  // Used both while the picture loads and when it fails, so the row looks the same in both cases.
  const plain = (
    <span className={styles.plain}>
      <Icon name="smart_toy" size={22} />
    </span>
  )
  return (
    <CachedImageView
      src={avatarUrl.trim()}
      variant="thumb"
      width={48}
      height={48}
      className={styles.avatar}
      placeholder={plain}
      errorView={plain}
    />
  )
}

const AMBER = 'var(--warning)'

/**
 * The keys must be in upper case, because the reason is converted to that before the lookup. Two
 * codes share one label: the user sees the same for DELETED and RELEASED.
 */
const REASONS: Readonly<Record<string, readonly [label: string, color: string]>> = {
  DELETED: ['已删除', 'var(--error)'],
  RELEASED: ['已删除', 'var(--error)'],
  REMOVED: ['已移除', 'var(--error)'],
  REJECTED: ['未通过审核', 'var(--error)'],
  PRIVATE: ['已设为私密', 'var(--accent-light)'],
  REVIEWING: ['审核中', AMBER],
}

function DelistReasonChip({ reason }: { reason: string }) {
  // ' private ' finds PRIVATE, while an empty or unlisted reason gives the general label in grey.
  // The color goes to the stylesheet as a custom property.
  const [label, color] = REASONS[reason.trim().toUpperCase()] ?? ['已下架', 'var(--text-secondary)']
  return (
    <span className={styles.reason} style={{ '--reason': color } as CSSProperties}>
      {label}
    </span>
  )
}
