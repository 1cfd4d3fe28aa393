/*
 * Gives a post's page its comment input, with a line above it while the draft is a reply. The text
 * and the reply target live in the shared draft in spaceComments, so they outlast this component.
 * The page passes a ref to focus the input from elsewhere.
 */
import type { Ref } from 'react'
import { useHolder } from '@/core/holders'
import { IconButton } from '@/ui/buttons'
import { type TextField, TextInput } from '@/ui/form/TextInput'
import { MOST_COMMENT_LETTERS, spaceComments } from '../spaceComments'
import { spacePosts } from '../spacePosts'
import styles from './CommentBar.module.css'

export function CommentBar({ postId, ref }: { postId: string; ref: Ref<TextField> }) {
  const draft = useHolder(spaceComments.drafts, (drafts) => drafts.get(postId))
  const isSending = useHolder(spaceComments.sending, (ids) => ids.has(postId))
  // A post has no draft until something is written or a reply is chosen, so both fields need to
  // work without one.
  const { text = '', replyTo } = draft ?? {}
  const send = async () => {
    // A send that fails already renews the post itself, so this only does it after a success. The
    // result is also false if the text is blank or another comment is still on its way.
    if (await spaceComments.send(postId, '评论发送失败，请稍后重试')) void spacePosts.renew(postId)
  }
  return (
    <div className={styles.bar}>
      {replyTo && (
        <p className={styles.reply}>
          <span>回复 {replyTo.name}</span>
          <IconButton icon="close" size={16} label="取消回复" onTap={() => spaceComments.reply(postId, undefined)} />
        </p>
      )}
      <div className={styles.row}>
        <TextInput
          ref={ref}
          value={text}
          onChange={(typed) => spaceComments.write(postId, typed)}
          hint="说点什么..."
          label="评论"
          minLines={1}
          maxLines={4}
          maxLength={MOST_COMMENT_LETTERS}
          className={styles.input}
          testId="dynamic-detail-comment-input"
        />
        <span className={styles.send}>
          <IconButton
            icon="send"
            size={20}
            label="发送"
            busy={isSending}
            onTap={text.trim() ? () => void send() : undefined}
            testId="dynamic-detail-comment-send"
          />
        </span>
      </div>
    </div>
  )
}
