/*
 * Puts the post, its comments and the input bar on one page around a single post holder. The list
 * pages through post.comments, while the bar edits the draft in post.state; both send their
 * actions back to the holder. Tapping a comment stores the reply target there and focuses the
 * field, and the bar then shows whom the next comment answers.
 */
import { useRef } from 'react'
import { useHolder } from '@/core/holders'
import { usePageHolder } from '@/core/router'
import { ActionButton, IconButton } from '@/ui/buttons'
import { type TextField, TextInput } from '@/ui/form/TextInput'
import { Icon } from '@/ui/Icon'
import { PagedList } from '@/ui/PagedList'
import { PageFrame } from '@/ui/PageFrame'
import { PostSkeleton } from './PostSkeleton'
import { SampleCommentItem } from './SampleCommentItem'
import { SamplePostCard } from './SamplePostCard'
import styles from './SamplePostPage.module.css'
import { POST_AUTHOR } from './sampleComments'
import { createSamplePost, type SamplePostHolder, type SampleReplyTarget } from './samplePost'

/** A sample post whose whole content is made up on the device. */
export default function SamplePostPage() {
  // The function is handed over uncalled, so a render doesn't make a new post by itself.
  const post = usePageHolder(createSamplePost)
  // Kept by the page, because the comment rows ask for the focus while the field sits in the
  // footer.
  const field = useRef<TextField>(null)
  const reply = (target: SampleReplyTarget) => {
    post.reply(target)
    // The ref is null until the field is mounted.
    field.current?.focus()
  }
  // The card is passed both as the empty content and above the comments, so that the post is there
  // with or without them.
  return (
    <PageFrame
      title={POST_AUTHOR.nickname}
      actions={<IconButton icon="more_horiz" label="更多" onTap={() => {}} />}
      onRefresh={post.comments.refresh}
      footer={<SampleInputBar post={post} fieldRef={field} />}
    >
      <PagedList
        list={post.comments}
        loading={<PostSkeleton />}
        empty={<SamplePostCard post={post} />}
        end="— 已经到底了 —"
      >
        {(comments) => (
          <>
            <SamplePostCard post={post} />
            <h2 className={styles.heading}>
              评论区 <span>{comments.length}</span>
            </h2>
            <ul>
              {comments.map((comment) => (
                <SampleCommentItem key={comment.id} post={post} comment={comment} onReply={reply} />
              ))}
            </ul>
          </>
        )}
      </PagedList>
    </PageFrame>
  )
}

/**
 * Has no state of its own: the draft comes from the holder, which lets send empty the field and
 * lets a tap on a comment change the hint.
 */
function SampleInputBar({ post, fieldRef }: { post: SamplePostHolder; fieldRef: React.Ref<TextField> }) {
  const { text, attached, replyTo, sending } = useHolder(post.state)
  return (
    <div className={styles.bar}>
      {replyTo && (
        <p className={styles.reply}>
          回复 {replyTo.nickname}
          <IconButton icon="close" size={16} label="取消回复" onTap={() => post.reply(undefined)} />
        </p>
      )}
      {attached > 0 && (
        <div className={styles.pictures}>
          {Array.from({ length: attached }, (_, place) => {
            // Attached pictures are only a count, so a tap on any tile lowers it by one and the
            // last tile disappears: of the keys 0, 1 and 2, key 2 goes.
            const key = `${place}`
            return (
              <button key={key} type="button" aria-label="移除图片" onClick={post.detach}>
                <Icon name="image" size={24} />
                <Icon name="close" size={14} className={styles.remove} />
              </button>
            )
          })}
        </div>
      )}
      <div className={styles.row}>
        <IconButton icon="image_outlined" size={22} label="添加图片" onTap={post.attach} />
        <TextInput
          ref={fieldRef}
          value={text}
          onChange={post.write}
          hint={replyTo ? `回复 ${replyTo.nickname}...` : '写评论...'}
          label="评论"
          maxLines={5}
          className={styles.field}
        />
        <ActionButton
          label="发送"
          className={styles.send}
          busy={sending}
          spinnerSize={20}
          onTap={() => void post.send()}
        >
          <Icon name="send" size={20} />
        </ActionButton>
      </div>
    </div>
  )
}
