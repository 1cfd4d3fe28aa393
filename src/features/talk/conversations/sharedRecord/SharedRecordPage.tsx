/*
 * Shows the shared messages it was given, read-only, under a header with the chat's title and the
 * number of messages. The messages come from the props and are drawn as they are. Title, avatar
 * and background come from the record's `look` state, so they can change after the first drawing
 * without touching the list.
 */
import { useHolder } from '@/core/holders'
import { router, usePageHolder } from '@/core/router'
import type { SharedMessage } from '@/shared/records/sharedMessage'
import { AiDisclosureLine } from '@/ui/aiMarks'
import { IconButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import styles from './SharedRecordPage.module.css'
import { SharedRecordRow } from './SharedRecordRows'
import { createSharedRecord, type SharedRecordTarget } from './sharedRecord'

interface SharedRecordPageProps extends SharedRecordTarget {
  messages: readonly SharedMessage[]
}

/** A part of a chat that somebody has shared. It can only be read. */
export default function SharedRecordPage({ messages, ...target }: SharedRecordPageProps) {
  // The messages are not part of `target`, so the record knows only whose chat it is. Completing
  // it is not awaited, and the rows are drawn meanwhile.
  const record = usePageHolder(() => {
    const record = createSharedRecord(target)
    void record.complete()
    return record
  })
  const { title, avatarUrl, backgroundUrl } = useHolder(record.look)
  // This name is also passed to the rows, so without a title, messages that lack a sender's name
  // appear under `聊天记录`.
  const name = title || '聊天记录'
  return (
    <div className={styles.page} data-light={backgroundUrl ? undefined : ''}>
      {backgroundUrl && <CachedImageView src={backgroundUrl} variant="medium" eager className={styles.background} />}
      <header className={styles.bar}>
        <IconButton icon="arrow_back_ios_new" size={20} label="返回" onTap={() => void router.back()} />
        <div className={styles.words}>
          <h1 className={styles.title}>{name}</h1>
          <p className={styles.note}>含AI生成内容 · 只读展示</p>
        </div>
        <span className={styles.count}>{messages.length} 条</span>
      </header>
      <div data-testid="shared-record-ai-line">
        <AiDisclosureLine text="以下聊天记录含人工智能生成的内容" color="var(--text-secondary)" />
      </div>
      <main className={styles.scroller}>
        <div className={styles.rows}>
          {messages.map((message, place) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: the messages never change, and some have no id
            <SharedRecordRow key={place} message={message} agentName={name} agentAvatarUrl={avatarUrl} />
          ))}
          <p className={styles.end}>
            <Icon name="lock_outlined" size={14} />共 {messages.length} 条 · 仅用于展示
          </p>
        </div>
      </main>
    </div>
  )
}
