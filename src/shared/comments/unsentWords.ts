import { poller } from '@/core/appLife'
import { derivedHolder, type StateHolder } from '@/core/holders'
import { asJsonObject, type JsonObject, textOf } from '@/core/json'
import type { Page } from '@/core/router'
import { readWithFiles, writeWithFiles } from '@/shared/keptFiles'
import { keepWork } from '@/shared/keptWork'
import { isRefusal, type OutboxEntry } from '@/shared/outbox'
import type { PictureField } from '@/shared/pictureField'
import { readSharedMessages, type SharedMessage } from '@/shared/records/sharedMessage'
import { hasLines, withoutLines } from '@/shared/talk/returnedWords'
import type { ReplyTarget } from './comment'
import type { CommentList } from './commentList'
import { findSent, sentComments } from './sentComments'

export interface WriterState {
  readonly text: string
  readonly replyTo: ReplyTarget | undefined
  /** Messages of a chat that go with the comment. */
  readonly shared: readonly SharedMessage[]
  readonly sending: boolean
}

/** Comments whose writers still look at them: no other page takes the words of these. */
const attended = new Set<string>()
/** Places where somebody writes: of two pages with the same comments, one on the other, the first keeps its words. */
const keptPlaces = new Set<string>()

/**
 * Where a comment is about to go out, perhaps from a page that has closed: whoever opens the place anew must not find its
 * words unsent.
 */
const startingPlaces = new Map<string, Promise<unknown>>()

/** While nobody can tell whether a comment has arrived, the service is asked again after so long. */
const ASK_AGAIN_MS = 3000

/**
 * Words of comments that the service doesn't have. They outlive their page, and what went out without a clear answer
 * comes back to the field once the service doesn't show it: made longer, it would stand there twice.
 */
export function createUnsentWords(
  page: Pick<Page, 'alive' | 'onClose'>,
  list: CommentList,
  state: StateHolder<WriterState>,
  picture: PictureField,
) {
  const { target } = list
  const place = `${target.type} ${target.id}`
  /** Taken from the field, but not in the outbox yet. */
  let inHand = ''
  /** What was left here the last time, until it is clear what of it has arrived since. */
  let left: JsonObject | undefined
  let tellStarted = () => {}

  const kept = keepWork(page, {
    name: () => `comment:${place}`,
    state: derivedHolder<object>(() => [state.get(), picture.read()], [state, picture.state]),
    write() {
      const { text, replyTo } = state.get()
      const words = [textOf(left?.text), inHand, text].filter(Boolean).join('\n')
      const imageUrl = picture.read() || left?.imageUrl
      return words ? writeWithFiles({ text: words, replyTo: replyTo ?? left?.replyTo, imageUrl }) : undefined
    },
  })
  const hold = (text: string) => {
    inHand = text
    return kept.update()
  }

  /** In front of what was typed since. */
  const giveBack = (text: string) =>
    state.set((now) => ({ ...now, text: text && now.text ? `${text}\n${now.text}` : text || now.text }))

  /** With what belongs to them: as the answer to somebody else, the same words would be another comment. */
  function putBack({ text, replyTo, imageUrl, sharedMessages }: JsonObject) {
    giveBack(textOf(text))
    const answered = asJsonObject(replyTo) as ReplyTarget | undefined
    if (answered && !state.get().replyTo) state.patch({ replyTo: answered })
    if (imageUrl && !picture.state.get().shown) picture.set(imageUrl instanceof File ? imageUrl : textOf(imageUrl))
    if (state.get().shared.length === 0) state.patch({ shared: readSharedMessages(sharedMessages) })
  }

  /** The comment stands there: nobody should find its words unsent as well. */
  function drop({ id, text, details }: OutboxEntry) {
    if (left) left = { ...left, text: withoutLines(textOf(left.text), text) }
    if (state.get().text.trim() === text) {
      state.patch({ text: '', replyTo: undefined })
      if (picture.state.get().url === details.imageUrl) picture.set('')
    }
    void sentComments.settle(id)
    void list.renew({ quietly: true })
  }

  const isUnsettled = ({ place: where, key, text, state: now }: OutboxEntry) => {
    if (where !== place || !text || attended.has(key) || now === 'sending') return false
    // somebody has its words already, and may have written on
    return now !== 'returned' || hasLines(textOf(left?.text), text) || state.get().text.trim() === text
  }

  /** What the service was asked about. Another comment's way through the outbox is no reason to ask again. */
  let asked: readonly OutboxEntry[] = []

  async function takeBack() {
    const unsure: string[] = []
    const unsettled = sentComments.state.get().filter(isUnsettled)
    asked = unsettled
    for (const entry of unsettled) {
      const found = await findSent(target, entry).catch((error) => (isRefusal(error) ? undefined : 'unsure'))
      if (!page.alive) return
      const now = sentComments.state.get().find(({ id }) => id === entry.id)
      // taken by another page, or sent again meanwhile
      if (now?.state !== entry.state || !isUnsettled(now)) continue
      if (found && found !== 'unsure') drop(entry)
      // a clear "no" is believed where nothing speaks against it
      else if (found && entry.reason === undefined) unsure.push(entry.text)
      else if (entry.state !== 'returned' && sentComments.take(entry.id))
        putBack({ ...entry.details, text: entry.text })
    }
    const words = left
    if (words && !unsure.some((text) => hasLines(textOf(words.text), text))) {
      left = undefined
      if (words.text) putBack(words)
    }
    void kept.update()
    if (unsure.length > 0) askAgain.start()
  }
  const askAgain = poller(page, { every: ASK_AGAIN_MS, repeat: false, followApp: true, tick: takeBack })

  async function open() {
    if (!keptPlaces.has(place)) {
      keptPlaces.add(place)
      page.onClose(() => keptPlaces.delete(place))
      await startingPlaces.get(place)
      const text = await kept.start()
      left = asJsonObject(text && (await readWithFiles(text)))
    }
    await sentComments.ready().catch(console.error)
    if (!page.alive) return
    // the app ended just when they went out: they are kept in both places
    for (const { state: now, text } of sentComments.state.get().filter(isUnsettled))
      if (left && now !== 'returned') left = { ...left, text: withoutLines(textOf(left.text), text) }
    page.onClose(
      sentComments.state.watch((entries) => {
        if (entries.some((entry) => isUnsettled(entry) && !asked.includes(entry))) void takeBack()
      }),
    )
    await takeBack()
  }
  void open()

  return {
    /** It leaves the field, and isn't in the outbox yet. */
    start(text: string) {
      startingPlaces.set(
        place,
        new Promise<void>((done) => {
          tellStarted = done
        }),
      )
      void hold(text)
    },
    /** The outbox has it: an app that ends now would find the words here as well, and file them as new ones. */
    noteSent: () => void hold('').then(tellStarted),
    giveBack(text: string) {
      giveBack(text)
      void hold('').then(tellStarted)
      // it may have arrived all the same
      askAgain.start()
    },
    /** Whoever sends this comment hears what becomes of it, until the page closes. */
    attend(key: string) {
      attended.add(key)
      const release = () => attended.delete(key)
      const forget = page.onClose(release)
      return () => {
        forget()
        release()
      }
    },
  }
}
