/*
 * Lets the user write a comment in a bottom sheet and sends it after the sheet has closed. The
 * text never passes through the sheet's result: the input writes to the shared draft in
 * spaceComments, and send reads it from there. The sheet only answers whether the user chose to
 * send.
 */
import { useHolder } from '@/core/holders'
import { PrimaryButton } from '@/ui/buttons'
import { TextInput } from '@/ui/form/TextInput'
import { AppBottomSheet, showAppSheet } from '@/ui/sheets'
import { MOST_COMMENT_LETTERS, spaceComments } from '../spaceComments'
import type { SpaceComment, SpacePost } from '../spacePost'
import styles from './CommentSheet.module.css'

interface CommentSheetProps {
  postId: string
  hint: string
  onSend: () => void
}

function CommentSheet({ postId, hint, onSend }: CommentSheetProps) {
  const text = useHolder(spaceComments.drafts, (drafts) => drafts.get(postId)?.text ?? '')
  const isSending = useHolder(spaceComments.sending, (ids) => ids.has(postId))
  // Comments to a post are sent one at a time. The next one waits here, where the user can see it.
  const canSend = text.trim() !== '' && !isSending
  // The input's onSubmit also ends here, and it is passed even when the button gets no onTap, so
  // the check is needed again.
  const send = () => canSend && onSend()
  return (
    <AppBottomSheet padding="4px 14px 14px">
      <div className={styles.row}>
        <TextInput
          value={text}
          onChange={(typed) => spaceComments.write(postId, typed)}
          hint={hint}
          label={hint}
          autoFocus
          minLines={1}
          maxLines={4}
          maxLength={MOST_COMMENT_LETTERS}
          enterKeyHint="send"
          onSubmit={send}
          className={styles.input}
          testId="space-comment-input"
        />
        <div className={styles.send}>
          <PrimaryButton label="发送" height={42} glow={false} busy={isSending} onTap={canSend ? send : undefined} />
        </div>
      </div>
    </AppBottomSheet>
  )
}

/** Lets the user comment on a post in a list, or reply to one of its comments. */
export async function writeSpaceComment({ id, author }: SpacePost, replyTo?: SpaceComment) {
  // Set before open, because a restored draft only brings its own reply target if none is set by
  // then.
  spaceComments.reply(id, replyTo && { id: replyTo.id, name: replyTo.author.name })
  // Not awaited, so the sheet appears without delay. Restored text reaches the input through the
  // drafts holder.
  void spaceComments.open(id)
  const hint = replyTo ? `回复 ${replyTo.author.name}...` : `评论 ${author.name} 的动态...`
  const isWritten = await showAppSheet<boolean>(({ close }) => (
    <CommentSheet postId={id} hint={hint} onSend={() => close(true)} />
  ))
  // If the sheet goes away without close(true), nothing is sent and the draft stays.
  if (isWritten) await spaceComments.send(id)
}
