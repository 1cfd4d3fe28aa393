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

const saveChatDraft = (key: string, text: string): Promise<void> =>
  text ? devicePrefs.write(key, text) : devicePrefs.remove(key)

/** Brings back what the user had typed but not sent, and keeps it from then on. */
export async function keepDraft(chat: ChatStore): Promise<void> {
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
  page.onClose(() => {
    unwatch()
    unfollow()
    clearTimeout(timer)
    save()
    slot.release()
  })
}
