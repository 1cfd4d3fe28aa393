import { apiErrorTextOr, hasCode, isFailureTold } from '@/core/api'
import { stateHolder, type Watchable } from '@/core/holders'
import { isCommentsClosed, isGone } from '@/core/refusals'
import type { Page } from '@/core/router'
import { haptic } from '@/platform/phone'
import {
  continuesText,
  isRefusal,
  type OutboxEntry,
  replaceUnsure,
  setSurely,
  tellUnheardRefusal,
} from '@/shared/outbox'
import { createPictureField, type PictureFieldOptions } from '@/shared/pictureField'
import type { SharedMessage } from '@/shared/records/sharedMessage'
import { hideSnack, showSnack, showToast, tellFailure } from '@/ui/feedback'
import { addComment } from './api'
import type { CommentRecord, ReplyTarget } from './comment'
import type { CommentList } from './commentList'
import { answeredId, detailsOf, findSent, lateArrival, readDraft, sentComments } from './sentComments'
import { createUnsentWords, type WriterState } from './unsentWords'

const NOT_FRIENDS = 42840

export interface WriterOptions {
  readonly shared?: readonly SharedMessage[]
  /** The background of the chat that the shared messages come from. */
  readonly shareBackgroundUrl?: string
  readonly onSent?: (comment: CommentRecord) => void
  /** Called if the author has closed the comments. */
  readonly onClosed?: () => void
  /** Called if only friends of the author may comment. */
  readonly onRefused?: (error: unknown) => void
  /** Called if the comments, or what they belong to, have changed elsewhere. */
  readonly onOutdated?: () => void
  readonly pictureTools?: PictureFieldOptions['tools']
}

/** The comment that the user is writing. Each page has its own, even if several open pages show the same comments. */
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
    // for posts, the picture is uploaded when the comment is sent
    uploadLater: target.type === 'article',
    failure: '图片上传失败',
    tools: options.pictureTools,
  })

  const unsent = createUnsentWords(page, list, state, picture)
  /** Comments without a clear answer whose text is back in the field. An edited version replaces them. */
  let edited: readonly OutboxEntry[] = []

  page.onClose(
    list.removed.watch((gone) => {
      const { replyTo } = state.get()
      if (gone && replyTo && [replyTo.rootId, replyTo.replyCommentId].includes(gone.id))
        state.patch({ replyTo: undefined })
    }),
  )
  page.onClose(
    lateArrival.watch((late) => {
      if (late?.place !== place) return
      void list.renew({ quietly: true })
      options.onOutdated?.()
    }),
  )

  /** Uploads the picture and withdraws earlier versions of the comment. Returns what must be sent. */
  async function prepare(content: string, { replyTo, shared }: WriterState) {
    unsent.start(content)
    try {
      const imageUrl = await picture.settle()
      const key = JSON.stringify([content, imageUrl, answeredId(replyTo), shared])
      await replaceUnsure(
        sentComments,
        (last) => last.key !== key && edited.some(({ id }) => id === last.id),
        async (last) => list.remove(await addComment(target, readDraft(last), last.id)),
      )
      return { key, draft: { content, imageUrl, replyTo, sharedMessages: shared, shareBackgroundUrl } }
    } catch (error) {
      unsent.giveBack(content)
      throw error
    }
  }

  async function deliver(content: string, sent: WriterState) {
    const { key, draft } = await prepare(content, sent)
    const release = unsent.attend(key)
    const find = () => sentComments.state.get().find((entry) => entry.place === place && entry.key === key)
    const entry = { place, key, text: content, details: detailsOf(draft, list, find()) }
    try {
      // the repeat has the same request id, so that the comment is only added once
      return await setSurely(
        () =>
          sentComments.send(entry, ({ id }) => {
            unsent.noteSent()
            return addComment(target, draft, id)
          }),
        async () => {
          const failed = find()
          const found = failed && (await findSent(target, failed))
          if (!failed || !found || found === 'unsure') return undefined
          void sentComments.settle(failed.id)
          return found
        },
      )
    } catch (error) {
      const failed = find()
      // without text there is nothing to give back, and any new text would count as an edited version
      const taken = failed?.text && page.alive ? sentComments.take(failed.id) : undefined
      if (taken) {
        unsent.giveBack(content)
        edited = [...edited, taken]
      }
      throw error
    } finally {
      release()
    }
  }

  function explain(error: unknown, text: string) {
    if (isFailureTold(error)) return
    // users who have left the page can't see that the comments are closed or that their text is back
    if (!page.alive && isRefusal(error))
      return tellUnheardRefusal({ text, reason: apiErrorTextOr(error, '') }, '评论没有发出')
    if (isCommentsClosed(error) && options.onClosed) return options.onClosed()
    if (hasCode(error, NOT_FRIENDS) && options.onRefused) return options.onRefused(error)
    if (isGone(error)) {
      state.patch({ replyTo: undefined })
      void list.renew({ whole: true })
      options.onOutdated?.()
    }
    if (isRefusal(error)) return tellFailure(error, '评论发布失败，请稍后再试')
    showSnack('没等到回应，评论可能已经发出。再发一次不会重复')
    // the user hasn't asked for this reload, so it may fail silently
    void list.renew({ quietly: true })
  }

  return {
    state: state as Watchable<WriterState>,
    picture,
    write(text: string) {
      state.patch({ text })
      // if the old text is gone, this is a different comment
      edited = edited.filter((sent) => continuesText(sent.text, text))
    },
    reply(replyTo: ReplyTarget | undefined) {
      state.patch({ replyTo })
      edited = []
    },
    dropShared: () => state.patch({ shared: [] }),

    async send() {
      const sent = state.get()
      const content = sent.text.trim()
      const { shown } = picture.state.get()
      if (sent.sending || (!content && !shown && sent.shared.length === 0)) return
      haptic('light')
      // beside the sent comment, the message of an earlier failure would be wrong
      hideSnack()
      state.patch({ sending: true, text: '' })
      try {
        const comment = await deliver(content, sent)
        void list.add(comment)
        options.onSent?.(comment)
        // the user may have opened the comments again meanwhile
        if (!page.alive) lateArrival.set({ place })
        if (comment.pendingReview) showToast('评论已提交，审核通过后其他人才能看到', { place: 'centre' })
        // keep what the user has chosen for the next comment meanwhile
        const now = state.get()
        state.patch({
          replyTo: now.replyTo === sent.replyTo ? undefined : now.replyTo,
          shared: now.shared === sent.shared ? [] : now.shared,
        })
        if (picture.state.get().shown === shown) picture.set('')
      } catch (error) {
        explain(error, content)
      } finally {
        state.patch({ sending: false })
      }
    },
  }
}

export type CommentWriter = ReturnType<typeof createCommentWriter>
