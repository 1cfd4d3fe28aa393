/*
 * Renders the form for writing a comment and passes each input on to a `CommentWriter`, which
 * holds the draft. Text, reply target, shared messages and sending state come from `writer.state`,
 * the picture from a second holder in `writer.picture`. Taps and typing call the writer, and
 * changes come back through the two holders, so the component keeps no state of its own.
 */
import type { Ref } from 'react'
import { useHolder } from '@/core/holders'
import { ShareSelectionBanner } from '@/shared/sharedRecord'
import { ActionButton, IconButton } from '@/ui/buttons'
import { type TextField, TextInput } from '@/ui/form/TextInput'
import { Icon } from '@/ui/Icon'
import { CachedImageView } from '@/ui/media/CachedImageView'
import { Spinner } from '@/ui/Spinner'
import styles from './CommentInputBar.module.css'
import type { CommentWriter } from './commentWriter'

interface CommentInputBarProps {
  writer: CommentWriter
  /**
   * Gives the parent a handle to the text field itself, not to the whole bar.
   */
  fieldRef?: Ref<TextField>
}

/** The input for comments on a post, an agent or a story. */
export function CommentInputBar({ writer, fieldRef }: CommentInputBarProps) {
  const { text, replyTo, shared, sending } = useHolder(writer.state)
  // The picture has its own holder, so it needs its own subscription; reading only `writer.state`
  // would miss changes to it.
  const picture = useHolder(writer.picture.state)
  // One of the three is enough: two spaces with no picture and no shared messages give false,
  // while one shared message with empty text gives true. A picture counts as soon as it is shown,
  // even while `uploading` is still true. If false, the send button gets no `onTap`.
  const canSend = text.trim() !== '' || picture.shown !== '' || shared.length > 0
  return (
    <div className={styles.bar}>
      {shared.length > 0 && <ShareSelectionBanner messages={shared} onCancel={writer.dropShared} />}
      {replyTo && (
        <p className={styles.reply}>
          回复 @{replyTo.userName}
          <IconButton icon="close" size={16} label="取消回复" onTap={() => writer.reply(undefined)} />
        </p>
      )}
      {picture.shown && (
        <div className={styles.picture}>
          <CachedImageView src={picture.shown} eager errorView={<Icon name="broken_image" size={24} />} />
          {picture.uploading && (
            <span className={styles.busy}>
              <Spinner size={20} />
            </span>
          )}
          <button type="button" aria-label="移除图片" onClick={() => writer.picture.set('')}>
            <Icon name="close" size={14} />
          </button>
        </div>
      )}
      <div className={styles.row}>
        <IconButton icon="image_outlined" size={22} label="添加图片" onTap={() => void writer.picture.choose()} />
        <TextInput
          ref={fieldRef}
          value={text}
          onChange={writer.write}
          hint={replyTo ? `回复 @${replyTo.userName}...` : '写下你的评论...'}
          label="评论"
          maxLines={4}
          className={styles.field}
          testId="comment-input"
        />
        <ActionButton
          label="发送"
          className={styles.send}
          busy={sending}
          onTap={canSend ? () => void writer.send() : undefined}
          testId="comment-send"
        >
          <Icon name="send" size={18} />
        </ActionButton>
      </div>
    </div>
  )
}
