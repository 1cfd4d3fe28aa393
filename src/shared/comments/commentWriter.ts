import { hasCode } from '@/core/api'
import { stateHolder, type Watchable } from '@/core/holders'
import { asJsonObject, type JsonObject, parseJson, textOf } from '@/core/json'
import { isCommentsClosed } from '@/core/refusals'
import type { Page } from '@/core/router'
import { haptic } from '@/platform/phone'
import { keepWork } from '@/shared/keptWork'
import { isRefusal, type OutboxEntry, outboxFor, replaceUnsure, setSurely } from '@/shared/outbox'
import { createPictureField, type PictureFieldOptions } from '@/shared/pictureField'
import type { SharedMessage } from '@/shared/records/sharedMessage'
import { showSnack, showToast, tellFailure } from '@/ui/feedback'
import { addComment, type CommentDraft } from './api'
import type { CommentRecord, ReplyTarget } from './comment'
import type { CommentList } from './commentList'

const comments = outboxFor('comment')

const NOT_FRIENDS = 42840

/** Comments whose writers still look at them: no other page takes the words of these. */
const attended = new Set<string>()
/** Places where somebody writes: of two pages with the same comments, one on the other, the first keeps its words. */
const keptPlaces = new Set<string>()

interface WriterState {
  readonly text: string
  readonly replyTo: ReplyTarget | undefined
  /** Messages of a chat that go with the comment. */
  readonly shared: readonly SharedMessage[]
  readonly sending: boolean
}

/** What went out under this entry. */
const readDraft = ({ text, details }: OutboxEntry): CommentDraft => ({
  content: text,
  imageUrl: textOf(details.imageUrl),
  replyTo: details.replyTo as ReplyTarget | undefined,
  sharedMessages: (details.sharedMessages ?? []) as unknown as SharedMessage[],
  shareBackgroundUrl: textOf(details.shareBackgroundUrl),
})

export interface WriterOptions {
  readonly shared?: readonly SharedMessage[]
  /** The picture behind that chat. */
  readonly shareBackgroundUrl?: string
  readonly onSent?: (comment: CommentRecord) => void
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

  /** Sent from here without an answer, back in the field and being edited: what comes of it takes their place. */
  let edited: readonly OutboxEntry[] = []

  /** Taken from the field, but not sent yet: its picture goes up first. */
  let inHand = ''

  /** In front of what was typed since. */
  const giveBack = (text: string) =>
    state.set((now) => ({ ...now, text: text && now.text ? `${text}\n${now.text}` : text || now.text }))

  /** With what belongs to them: as the answer to somebody else, the same words would be another comment. */
  function putBack({ text, replyTo, imageUrl }: JsonObject) {
    giveBack(textOf(text))
    const answered = asJsonObject(replyTo) as ReplyTarget | undefined
    if (answered && !state.get().replyTo) state.patch({ replyTo: answered })
    if (imageUrl && !picture.state.get().shown) picture.set(textOf(imageUrl))
  }

  /** Words that didn't go out belong to the user again, also those of an earlier visit. */
  function takeBack(ownKey?: string) {
    for (const entry of comments.state.get()) {
      const { id, key, place: where, text, details } = entry
      const isMine = where === place && (key === ownKey || !attended.has(key))
      if (!isMine || !text || !comments.take(id)) continue
      if (key === ownKey) {
        giveBack(text)
        edited = [...edited, entry]
      } else putBack({ ...details, text })
    }
  }

  /** What stands in the field when the page is left waits there for the next visit. */
  async function keepWords() {
    if (keptPlaces.has(place)) return
    keptPlaces.add(place)
    page.onClose(() => keptPlaces.delete(place))
    const kept = keepWork(page, {
      name: () => `comment:${place}`,
      state,
      write() {
        const { text, replyTo } = state.get()
        const words = [inHand, text].filter(Boolean).join('\n')
        return words ? JSON.stringify({ text: words, replyTo, imageUrl: picture.state.get().url }) : undefined
      },
    })
    const left = await kept.start()
    if (left && page.alive) putBack(asJsonObject(parseJson(left)) ?? {})
  }
  void keepWords()
  void comments.ready().then(() => {
    if (!page.alive) return
    takeBack()
    page.onClose(comments.state.watch(() => takeBack()))
  })

  /** Everything that the service gets, once it can be sent. */
  async function prepare(content: string, { replyTo, shared }: WriterState) {
    inHand = content
    try {
      const imageUrl = await picture.settle()
      const key = JSON.stringify([content, imageUrl, replyTo?.replyCommentId ?? replyTo?.rootId, shared])
      await replaceUnsure(
        comments,
        (last) => last.key !== key && edited.some(({ id }) => id === last.id),
        async (last) => list.remove(await addComment(target, readDraft(last), last.id)),
      )
      return { key, draft: { content, imageUrl, replyTo, sharedMessages: shared, shareBackgroundUrl } }
    } catch (error) {
      inHand = ''
      giveBack(content)
      throw error
    }
  }

  async function deliver(content: string, sent: WriterState) {
    const { key, draft } = await prepare(content, sent)
    const release = () => attended.delete(key)
    attended.add(key)
    const forget = page.onClose(release)
    try {
      const details = JSON.parse(JSON.stringify(draft))
      const entry = { place, key, text: content, details }
      // under one request id, so that it is filed once
      const sending = setSurely(() => comments.send(entry, ({ id }) => addComment(target, draft, id)))
      inHand = ''
      return await sending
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
    write(text: string) {
      state.patch({ text })
      // begun anew: now it is another comment
      edited = edited.filter((sent) => text.includes(sent.text))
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
      state.patch({ sending: true, text: '' })
      try {
        const comment = await deliver(content, sent)
        void list.add(comment)
        options.onSent?.(comment)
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
