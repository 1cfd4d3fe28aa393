import { onAppLifecycle } from '@/core/appLife'
import { session } from '@/core/session'
import { keyOfUser } from '@/core/userPrefs'
import { devicePrefs } from '@/platform/prefs'
import type { ChatStore } from './chatStore'
import { openDraftSlot } from './draftSlot'

const SAVE_AFTER_MS = 500

/** Tabs share out several places under this name, so it has to be known whole. */
export const draftKey = async (agentId: string): Promise<string> =>
  keyOfUser(await session.readUserId(), `chat_input_draft_v1:${agentId.trim()}`)

async function saveChatDraft(key: string, text: string) {
  try {
    await (text ? devicePrefs.write(key, text) : devicePrefs.remove(key))
  } catch (error) {
    console.debug('保存聊天草稿失败：', error)
  }
}

interface DraftKeeper {
  readonly key: string
  takeOver(before: string, after: string): void
}

/** Newest last. An agent's chat can be open on several pages, one over the other: they all have the one draft. */
const keepers: DraftKeeper[] = []

/**
 * Brings back what the user had typed but not sent, and keeps it from then on. `catchUp` runs when the same chat has
 * been closed on a page above this one.
 */
export async function keepDraft(chat: ChatStore, catchUp: () => void): Promise<void> {
  const { agentId, input, page } = chat
  if (!agentId.trim()) return
  // Read once: at a sign-out the chat closes after the user is gone, and the draft is still that user's.
  const slot = await openDraftSlot(await draftKey(agentId))
  const { key, text: draft } = slot
  // Words may have been typed or given back in the meantime.
  if (draft) input.set((typed) => (typed ? `${draft}\n${typed}` : draft))
  if (!page.alive) {
    if (input.get() !== draft) await saveChatDraft(key, input.get())
    return slot.release()
  }
  let saved = draft
  let timer: ReturnType<typeof setTimeout> | undefined

  const readDraft = () => input.get()
  const save = () => {
    const text = readDraft()
    if (text === saved) return
    saved = text
    void saveChatDraft(key, text)
  }
  const rest = () => {
    timer = undefined
    save()
  }
  const followTyping = () => {
    // The app may end the next moment: a message that has just left must not come back as a draft, and one that has
    // just come back must.
    if (timer === undefined || !input.get()) save()
    clearTimeout(timer)
    timer = setTimeout(rest, SAVE_AFTER_MS)
  }
  const unwatch = input.watch(followTyping)
  if (input.get() !== saved) save()
  const unfollow = onAppLifecycle((state) => {
    if (state !== 'resumed') save()
  })
  const keeper: DraftKeeper = {
    key,
    takeOver(before, after) {
      // Only words that the upper page began with may have been sent there.
      if (after !== before && readDraft() === before) {
        input.set(after)
      }
      saved = after
      save()
      catchUp()
    },
  }
  keepers.push(keeper)
  page.onClose(() => {
    unwatch()
    unfollow()
    clearTimeout(timer)
    save()
    slot.release()
    keepers.splice(keepers.indexOf(keeper), 1)
    const next = keepers.findLast((other) => other.key === key)
    // When all pages close at once, nobody is left to read on.
    if (next) queueMicrotask(() => keepers.includes(next) && next.takeOver(draft, saved))
  })
}
