import { onAppLifecycle } from '@/core/appLife'
import { session } from '@/core/session'
import { keyOfUser } from '@/core/userPrefs'
import { devicePrefs } from '@/platform/prefs'
import type { ChatStore } from './chatStore'
import { openDraftSlot } from './draftSlot'

const SAVE_AFTER_MS = 500

/** The full key with the user's id. Each tab has its own place under this key, see `keptPlace.ts`. */
export const draftKey = async (agentId: string): Promise<string> =>
  keyOfUser(await session.readUserId(), `chat_input_draft_v1:${agentId.trim()}`)

const saveChatDraft = (key: string, text: string): Promise<void> =>
  text ? devicePrefs.write(key, text) : devicePrefs.remove(key)

/** Restores the text that the user has typed but not sent, and stores all further changes. */
export async function keepDraft(chat: ChatStore): Promise<void> {
  const { agentId, input, page } = chat
  if (!agentId.trim()) return
  // Read the key only once: at a sign-out the chat closes after the session has ended, but the draft is still that
  // user's.
  const slot = await openDraftSlot(await draftKey(agentId))
  const { key, text: draft } = slot
  // Keep text that was typed or returned to the input while the draft was loading.
  if (draft) input.set((typed) => (typed ? `${draft}\n${typed}` : draft))
  if (!page.alive) {
    if (input.get() !== draft) await saveChatDraft(key, input.get())
    return slot.release()
  }
  let saved = draft
  let timer: ReturnType<typeof setTimeout> | undefined

  const save = () => {
    const text = input.get()
    if (text === saved) return
    saved = text
    void saveChatDraft(key, text)
  }
  const rest = () => {
    timer = undefined
    save()
  }
  const followTyping = () => {
    // Don't wait when typing begins or the input is emptied, because the app may end at any moment: a message that was
    // just sent must not come back as a draft, and one that was just returned must not be lost.
    if (timer === undefined || !input.get()) save()
    clearTimeout(timer)
    timer = setTimeout(rest, SAVE_AFTER_MS)
  }
  const unwatch = input.watch(followTyping)
  if (input.get() !== saved) save()
  const unfollow = onAppLifecycle((state) => {
    if (state !== 'resumed') save()
  })
  page.onClose(() => {
    unwatch()
    unfollow()
    clearTimeout(timer)
    save()
    slot.release()
  })
}
