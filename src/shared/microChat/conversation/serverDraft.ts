import { onAppLifecycle } from '@/core/appLife'
import { type StateHolder, stateHolder } from '@/core/holders'
import { session } from '@/core/session'
import { keyOfUser, userPrefs } from '@/core/userPrefs'
import { watchOtherTabs } from '@/platform/prefs'
import { type DraftPlace, fetchDraft, putDraft, type StoredDraft } from '../api'
import { nextMicros } from '../nextMicros'

/** With whom the user talks, as far as that is known by now. */
export interface ChatPartner {
  readonly name: string
  readonly avatarUrl?: string
}

const SAVE_AFTER_MS = 420
const MOST_OVER = 20

interface UnsavedDraft extends StoredDraft {
  /** The newest draft of the service that these words were written on top of. */
  readonly seen: number
  /** What earlier openings of the chat had kept here. It may have reached the service, and is older than these words. */
  readonly over?: readonly number[]
}

/**
 * Keeps half a sentence at the service, for all devices of the user. Until the service has it, it lies on this one:
 * people type without a network too. What the service holds is read before anything replaces it. Tabs of one browser
 * have one input, as pages of one tab have: what is typed in one appears in the others.
 */
export function createServerDraft(place: DraftPlace, input: StateHolder<string>, partnerOf: () => ChatPartner) {
  const own = userPrefs()
  const user = session.generation()
  const name = `${place.draftType}-${place.targetId}`
  const key = `micro_chat_draft_v1:${name}`
  let unsaved: UnsavedDraft | undefined
  let saved = ''
  let seen = -1
  let over: readonly number[] = []
  /** Written by another tab, which brings it to the service itself unless it ends before. */
  let adopted = -1
  let isKnown = false
  let timer: ReturnType<typeof setTimeout> | undefined
  let steps: Promise<void> = Promise.resolve()

  const giveBack = (text: string) => {
    if (text) input.set((typed) => (typed ? `${text}\n${typed}` : text))
  }

  async function readKept(): Promise<UnsavedDraft | undefined> {
    const text = await own.readText(key)
    return text ? (JSON.parse(text) as UnsavedDraft) : undefined
  }

  const takeOver = (kept: UnsavedDraft) => {
    unsaved = kept
    seen = Math.max(seen, kept.seen)
    over = [...(kept.over ?? []), kept.clientRevision].slice(-MOST_OVER)
  }

  async function recall(): Promise<void> {
    const kept = await readKept()
    if (!kept || unsaved) return
    takeOver(kept)
    giveBack(kept.content)
  }

  /** Another tab has written. What was typed here at the same moment stays behind it. */
  function adopt(kept: UnsavedDraft) {
    if (kept.clientRevision <= Math.max(seen, unsaved?.clientRevision ?? 0)) return
    const isUntouched = input.get() === (unsaved?.content ?? saved)
    nextMicros(kept.clientRevision)
    takeOver(kept)
    adopted = kept.clientRevision
    if (isUntouched) input.set(kept.content)
    else giveBack(kept.content)
  }

  async function learn(): Promise<void> {
    await recalled
    const stored = await fetchDraft(place)
    if (isKnown) return
    isKnown = true
    saved = stored.content
    nextMicros(stored.clientRevision)
    const isOwn = stored.clientRevision === unsaved?.clientRevision || over.includes(stored.clientRevision)
    if (stored.clientRevision > seen && !isOwn) giveBack(stored.content)
    seen = Math.max(seen, stored.clientRevision)
    if (input.get() !== saved) void save()
  }

  async function upload(): Promise<void> {
    const isOwn = () => user === session.generation()
    if (!isKnown && isOwn()) await learn()
    const draft = unsaved
    // After a sign-out it would become the next user's; it waits on this device.
    if (!isOwn() || draft?.content !== input.get()) return
    const { content, clientRevision } = draft
    const isThere = clientRevision === adopted && (await readKept())?.clientRevision !== clientRevision
    seen = clientRevision
    if (!isThere) {
      const { name, avatarUrl = '' } = partnerOf()
      const face = { displayName: name.trim() || null, avatarUrl: avatarUrl.trim() || null }
      await putDraft({ ...place, content, clientRevision, ...face })
    }
    saved = content
    if (unsaved !== draft) return
    unsaved = undefined
    if ((await readKept())?.clientRevision === clientRevision) await own.remove(key)
  }

  function save(): Promise<void> {
    clearTimeout(timer)
    const content = input.get()
    if (content !== (unsaved?.content ?? saved)) {
      unsaved = { content, clientRevision: nextMicros(), seen, over }
      own.write(key, JSON.stringify(unsaved)).catch(console.error)
    }
    if (unsaved) steps = steps.then(upload).catch((error) => console.debug('微聊草稿同步失败:', error))
    return steps
  }

  const storedAs = session.readUserId().then((userId) => keyOfUser(userId, key))
  const stops = [
    watchOtherTabs(async (changed, value) => {
      if (changed === (await storedAs)) adopt(JSON.parse(String(value)))
    }),
    input.watch((text) => {
      clearTimeout(timer)
      // What has just been sent must not come back as a draft. What another tab has written is its to save first.
      timer = setTimeout(save, text || text === unsaved?.content ? SAVE_AFTER_MS : 0)
    }),
    onAppLifecycle((state) => {
      if (state !== 'resumed') void save()
    }),
  ]
  const recalled = recall().catch(console.error)
  const learned = learn().catch((error) => console.debug('微聊草稿加载失败:', error))
  return {
    /** Resolves when what is stored stands in the input, or couldn't be asked for. */
    learned,
    save,
    close() {
      for (const stop of stops) stop()
      void save()
    },
  }
}

/** For a conversation that is no more: whoever begins one with the same agent later begins with an empty input. */
export async function forgetDraft(place: DraftPlace): Promise<void> {
  const input = stateHolder('')
  const draft = createServerDraft(place, input, () => ({ name: '' }))
  await draft.learned
  input.set('')
  draft.close()
}
