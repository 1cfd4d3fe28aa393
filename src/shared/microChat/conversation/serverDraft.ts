import { onAppLifecycle } from '@/core/appLife'
import { type StateHolder, stateHolder } from '@/core/holders'
import { session } from '@/core/session'
import { keyOfUser, userPrefs } from '@/core/userPrefs'
import { onNetworkReturn } from '@/platform/network'
import { watchOtherTabs } from '@/platform/prefs'
import { type DraftPlace, fetchDraft, putDraft } from '../api'
import { nextMicros } from '../nextMicros'
import { advanceDraft, type DraftNews, NO_DRAFT, newestRevision, type UnsavedDraft } from './draftCourse'

/** The agent or group of the conversation. The name may not be known yet. */
export interface ChatPartner {
  readonly name: string
  readonly avatarUrl?: string
}

const SAVE_AFTER_MS = 420

/**
 * Stores an unsent text at the service, for all devices of the user, and on this device until the service has it. The
 * service's draft is loaded before it is replaced. What is typed in one tab appears in the others. `draftCourse.ts`
 * decides what the input contains.
 */
export function createServerDraft(place: DraftPlace, input: StateHolder<string>, partnerOf: () => ChatPartner) {
  const device = userPrefs()
  const user = session.generation()
  const key = `micro_chat_draft_v1:${place.draftType}-${place.targetId}`
  let draft = NO_DRAFT
  let timer: ReturnType<typeof setTimeout> | undefined
  let uploads: Promise<void> = Promise.resolve()

  function tell(news: DraftNews) {
    const typed = input.get()
    const next = advanceDraft(draft, news, typed)
    draft = next.draft
    if (next.input !== typed) input.set(next.input)
  }

  async function readKept(): Promise<UnsavedDraft | undefined> {
    const text = await device.readText(key)
    return text ? (JSON.parse(text) as UnsavedDraft) : undefined
  }

  async function recall(): Promise<void> {
    const kept = await readKept()
    if (kept) tell({ what: 'recalled', kept })
  }

  async function fetchStored(): Promise<void> {
    await recalled
    tell({ what: 'fetched', stored: await fetchDraft(place) })
    if (input.get() !== draft.saved) void save()
  }

  async function upload(): Promise<void> {
    const isSameUser = () => user === session.generation()
    if (!draft.isKnown && isSameUser()) await fetchStored()
    const { unsaved: sent, adopted } = draft
    // not after a sign-out, because it would be saved for the next user; it stays on this device
    if (!sent || !isSameUser() || sent.content !== input.get()) return
    const { content, clientRevision } = sent
    const isKept = async () => (await readKept())?.clientRevision === clientRevision
    const hasOtherTabSaved = clientRevision === adopted && !(await isKept())
    tell({ what: 'uploading', sent })
    if (!hasOtherTabSaved) {
      const { name, avatarUrl = '' } = partnerOf()
      const face = { displayName: name.trim() || null, avatarUrl: avatarUrl.trim() || null }
      await putDraft({ ...place, content, clientRevision, ...face })
    }
    tell({ what: 'uploaded', sent })
    if (!draft.unsaved && (await isKept())) await device.remove(key)
  }

  function save(): Promise<void> {
    clearTimeout(timer)
    const before = draft.unsaved
    tell({ what: 'typed', revision: nextMicros(newestRevision(draft)) })
    const { unsaved } = draft
    if (unsaved !== before) device.write(key, JSON.stringify(unsaved)).catch(console.error)
    if (unsaved) uploads = uploads.then(upload).catch((error) => console.debug('微聊草稿同步失败:', error))
    return uploads
  }

  const storedAs = session.readUserId().then((userId) => keyOfUser(userId, key))
  const stops = [
    watchOtherTabs(async (changed, value) => {
      if (value !== undefined && changed === (await storedAs))
        tell({ what: 'otherTab', kept: JSON.parse(String(value)) })
    }),
    input.watch((text) => {
      clearTimeout(timer)
      // Save at once if the text was sent, so that it doesn't come back as a draft. Text of another tab can wait.
      timer = setTimeout(save, text || text === draft.unsaved?.content ? SAVE_AFTER_MS : 0)
    }),
    onAppLifecycle((state) => {
      if (state !== 'resumed') void save()
    }),
  ]
  const recalled = recall().catch(console.error)
  const learned = fetchStored().catch((error) => console.debug('微聊草稿加载失败:', error))
  return {
    /** Resolves when the stored draft is in the input, or couldn't be loaded. */
    learned,
    save,
    async close() {
      for (const stop of stops) stop()
      await save()
      const left = draft.unsaved
      if (!left) return
      // without a network, the service has kept the old draft, which lists and other devices would go on showing
      const stop = onNetworkReturn(async () => {
        stop()
        // when the conversation was opened again, that has stored a newer one
        if ((await readKept())?.clientRevision === left.clientRevision) void save()
      })
    },
  }
}

/** For a deleted conversation, so that a new one with the same agent begins with an empty input. */
export async function forgetDraft(place: DraftPlace): Promise<void> {
  const input = stateHolder('')
  const draft = createServerDraft(place, input, () => ({ name: '' }))
  await draft.learned
  input.set('')
  draft.close()
}
