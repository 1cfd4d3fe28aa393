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
import { findSent, lateArrival, sentComments } from './sentComments'

export interface WriterState {
  readonly text: string
  readonly replyTo: ReplyTarget | undefined
  /** Messages of a chat that the comment contains. */
  readonly shared: readonly SharedMessage[]
  readonly sending: boolean
}

/** Keys of comments that an open page is sending. Other pages leave their text alone. */
const attended = new Set<string>()
/** If several open pages show the same comments, only the first one stores its text. */
const keptPlaces = new Set<string>()

/**
 * Comments that are leaving the field but aren't in the outbox yet, perhaps from a closed page. A page that opens there
 * waits for them, or it would restore their text as unsent.
 */
const startingPlaces = new Map<string, Promise<unknown>>()

/** While it is unclear whether a comment has arrived, the service is asked again after this time. */
const ASK_AGAIN_MS = 3000

/**
 * Keeps the text of comments that the service doesn't have, also after the page is closed. After a lost answer, the
 * text only returns to the field if the service doesn't show the comment. Otherwise users might continue it and post it
 * twice.
 */
export function createUnsentWords(
  page: Pick<Page, 'alive' | 'onClose'>,
  list: CommentList,
  state: StateHolder<WriterState>,
  picture: PictureField,
) {
  const { target } = list
  const place = `${target.type} ${target.id}`
  /** Text that was taken from the field but isn't in the outbox yet. */
  let inHand = ''
  /** What was left in the field the last time, until it is clear which parts of it have arrived since. */
  let left: JsonObject | undefined
  let tellStarted = () => {}

  // Users who leave have given up sharing. Restored later, private messages could be sent with another comment by mistake.
  page.onClose(() => state.patch({ shared: [] }))
  const kept = keepWork(page, {
    name: () => `comment:${place}`,
    state: derivedHolder<object>(() => [state.get(), picture.read()], [state, picture.state]),
    write() {
      const { text, replyTo, shared, sending } = state.get()
      const words = [textOf(left?.text), inHand, text].filter(Boolean).join('\n')
      // the outbox keeps what belongs to the comment that is being sent
      const isInOutbox = sending && !inHand
      const imageUrl = (!isInOutbox && picture.read()) || left?.imageUrl
      const sharedMessages = !isInOutbox && shared.length > 0 ? shared : left?.sharedMessages
      if (!words && !imageUrl && !sharedMessages) return undefined
      return writeWithFiles({ text: words, replyTo: replyTo ?? left?.replyTo, imageUrl, sharedMessages })
    },
  })
  const hold = (text: string) => {
    inHand = text
    return kept.update()
  }

  /** For a comment that has arrived or is in the outbox, with its picture and messages. */
  function takeOutOfLeft(text: string) {
    const rest = withoutLines(textOf(left?.text), text)
    if (left?.text) left = rest ? { ...left, text: rest } : undefined
  }

  /** Puts the text in front of what the user has typed since. */
  const giveBack = (text: string) =>
    state.set((now) => ({ ...now, text: text && now.text ? `${text}\n${now.text}` : text || now.text }))

  /** Also restores the picture, the shared messages and whom the comment replies to. */
  function putBack({ text, replyTo, imageUrl, sharedMessages }: JsonObject) {
    giveBack(textOf(text))
    const answered = asJsonObject(replyTo) as ReplyTarget | undefined
    if (answered && !state.get().replyTo) state.patch({ replyTo: answered })
    if (imageUrl && !picture.state.get().shown) picture.set(imageUrl instanceof File ? imageUrl : textOf(imageUrl))
    if (state.get().shared.length === 0) state.patch({ shared: readSharedMessages(sharedMessages) })
  }

  /** The comment has arrived, so its text must not remain as unsent. */
  function drop({ id, text, details }: OutboxEntry) {
    takeOutOfLeft(text)
    if (state.get().text.trim() === text) {
      state.patch({ text: '', replyTo: undefined })
      if (picture.state.get().url === details.imageUrl) picture.set('')
    }
    void sentComments.settle(id)
    lateArrival.set({ place })
  }

  const isUnsettled = ({ place: where, key, text, state: now }: OutboxEntry) => {
    if (where !== place || !text || attended.has(key) || now === 'sending') return false
    // the user has the text back, and may have changed it since
    return now !== 'returned' || hasLines(textOf(left?.text), text) || state.get().text.trim() === text
  }

  /** The entries that the service was last asked about. Changes of other entries are no reason to ask again. */
  let asked: readonly OutboxEntry[] = []

  async function takeBack() {
    const unsure: string[] = []
    const unsettled = sentComments.state.get().filter(isUnsettled)
    asked = unsettled
    for (const entry of unsettled) {
      const found = await findSent(target, entry).catch((error) => (isRefusal(error) ? undefined : 'unsure'))
      if (!page.alive) return
      const now = sentComments.state.get().find(({ id }) => id === entry.id)
      // another page has taken it, or it was sent again meanwhile
      if (now?.state !== entry.state || !isUnsettled(now)) continue
      if (found && found !== 'unsure') drop(entry)
      // a refused comment counts as not sent, unless it was found
      else if (found && entry.reason === undefined) unsure.push(entry.text)
      else if (entry.state !== 'returned' && sentComments.take(entry.id))
        putBack({ ...entry.details, text: entry.text })
    }
    const words = left
    if (words && !unsure.some((text) => hasLines(textOf(words.text), text))) {
      left = undefined
      putBack(words)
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
    // if the app was closed while sending, the text was stored in both places
    for (const { state: now, text } of sentComments.state.get().filter(isUnsettled))
      if (now !== 'returned') takeOutOfLeft(text)
    page.onClose(
      sentComments.state.watch((entries) => {
        if (entries.some((entry) => isUnsettled(entry) && !asked.includes(entry))) void takeBack()
      }),
    )
    await takeBack()
  }
  void open()

  return {
    /** Call this when the text has left the field but isn't in the outbox yet. */
    start(text: string) {
      startingPlaces.set(
        place,
        new Promise<void>((done) => {
          tellStarted = done
        }),
      )
      void hold(text)
    },
    /** Call this when the text is in the outbox. Stored here as well, it would return as a new comment. */
    noteSent: () => void hold('').then(tellStarted),
    giveBack(text: string) {
      giveBack(text)
      void hold('').then(tellStarted)
      // the comment may have arrived anyway
      askAgain.start()
    },
    /**
     * The page that sends this comment deals with its outcome itself, until it closes or calls the returned function.
     */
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
