import { hasCode } from '@/core/api'
import { stateHolder, type Watchable } from '@/core/holders'
import { isCommentsClosed } from '@/core/refusals'
import type { Page } from '@/core/router'
import { haptic } from '@/platform/phone'
import { isRefusal, outboxFor } from '@/shared/outbox'
import { createPictureField, type PictureFieldOptions } from '@/shared/pictureField'
import type { SharedMessage } from '@/shared/records/sharedMessage'
import { showSnack, showToast, tellFailure } from '@/ui/feedback'
import { addComment } from './api'
import type { ReplyTarget } from './comment'
import type { CommentList } from './commentList'

const comments = outboxFor('comment')

const NOT_FRIENDS = 42840

/** Comments whose writers still look at them: no other page takes the words of these. */
const attended = new Set<string>()

interface WriterState {
  readonly text: string
  readonly replyTo: ReplyTarget | undefined
  /** Messages of a chat that go with the comment. */
  readonly shared: readonly SharedMessage[]
  readonly sending: boolean
}

export interface WriterOptions {
  readonly shared?: readonly SharedMessage[]
  /** The picture behind that chat. */
  readonly shareBackgroundUrl?: string
  readonly onSent?: () => void
  /** The service says that the author has closed the comments. */
  readonly onClosed?: () => void
  /** The service says that only friends of the author may comment. */
  readonly onRefused?: (error: unknown) => void
  readonly pictureTools?: PictureFieldOptions['tools']
}

/** What the user is writing under something. It belongs to its page: several such pages may lie on one another. */
export function createCommentWriter(
  page: Pick<Page, 'alive' | 'onClose'>,
  list: CommentList,
  options: WriterOptions = {},
) {
  const { shareBackgroundUrl = '' } = options
  const { target } = list
  const place = `${target.type} ${target.id}`
  const state = stateHolder<WriterState>({
    text: '',
    replyTo: undefined,
    shared: options.shared ?? [],
    sending: false,
  })
  const picture = createPictureField(page, {
    pick: { maxWidth: 1200, quality: 85 },
    // under posts it goes up with the comment
    uploadLater: target.type === 'article',
    failure: '图片上传失败',
    tools: options.pictureTools,
  })

  /** In front of what was typed since. */
  const giveBack = (text: string) =>
    state.set((now) => ({ ...now, text: text && now.text ? `${text}\n${now.text}` : text || now.text }))

  /** Words that didn't go out belong to the user again, also those of an earlier visit. */
  function takeBack(ownKey?: string) {
    for (const { id, key, place: where, text } of comments.state.get()) {
      const isMine = where === place && (key === ownKey || !attended.has(key))
      if (isMine && text && comments.take(id)) giveBack(text)
    }
  }
  void comments.ready().then(() => {
    if (!page.alive) return
    takeBack()
    page.onClose(comments.state.watch(() => takeBack()))
  })

  async function deliver(content: string, { replyTo, shared }: WriterState) {
    const imageUrl = await picture.settle().catch((error) => {
      giveBack(content)
      throw error
    })
    const key = JSON.stringify([content, imageUrl, replyTo?.replyCommentId ?? replyTo?.rootId, shared])
    const draft = { content, imageUrl, replyTo, sharedMessages: shared, shareBackgroundUrl }
    const release = () => attended.delete(key)
    attended.add(key)
    const forget = page.onClose(release)
    try {
      return await comments.send({ place, key, text: content }, ({ id }) => addComment(target, draft, id))
    } catch (error) {
      if (page.alive) takeBack(key)
      throw error
    } finally {
      forget()
      release()
    }
  }

  function explain(error: unknown) {
    if (isCommentsClosed(error) && options.onClosed) return options.onClosed()
    if (hasCode(error, NOT_FRIENDS) && options.onRefused) return options.onRefused(error)
    if (isRefusal(error)) return tellFailure(error, '评论发布失败，请稍后再试')
    showSnack('没等到回应，评论可能已经发出。再发一次不会重复')
    void list.renew()
  }

  return {
    state: state as Watchable<WriterState>,
    picture,
    write: (text: string) => state.patch({ text }),
    reply: (replyTo: ReplyTarget | undefined) => state.patch({ replyTo }),
    dropShared: () => state.patch({ shared: [] }),

    async send() {
      const sent = state.get()
      const content = sent.text.trim()
      const { shown } = picture.state.get()
      if (sent.sending || (!content && !shown && sent.shared.length === 0)) return
      haptic('light')
      state.patch({ sending: true, text: '' })
      try {
        const comment = await deliver(content, sent)
        void list.add(comment)
        options.onSent?.()
        if (comment.pendingReview) showToast('评论已提交，审核通过后其他人才能看到', { place: 'centre' })
        // what was chosen meanwhile is for the next one
        const now = state.get()
        state.patch({
          replyTo: now.replyTo === sent.replyTo ? undefined : now.replyTo,
          shared: now.shared === sent.shared ? [] : now.shared,
        })
        if (picture.state.get().shown === shown) picture.set('')
      } catch (error) {
        explain(error)
      } finally {
        state.patch({ sending: false })
      }
    },
  }
}

export type CommentWriter = ReturnType<typeof createCommentWriter>
