import { asyncHolder, stateHolder, type Watchable } from '@/core/holders'
import type { Page } from '@/core/router'
import { changeConversation } from '@/shared/conversationChanges'
import { fetchChatMessages } from '@/shared/microChat/api'
import { readMicroChatMessages } from '@/shared/microChat/records/messageList'
import { chatRoad, conversationKeyOf } from '@/shared/microChat/roads'
import { createRepeatable, removeSurely, setSurely } from '@/shared/outbox'
import { showToast, tellFailure } from '@/ui/feedback'
import { deleteArchive, fetchArchivedMessages, fetchArchives, loadArchive, renameArchive, saveArchive } from './api'
import { archiveName, type ChatArchive } from './archive'

/** Questions to the user. They resolve to undefined or false if the user cancels. */
export interface ArchiveQuestions {
  nameNew(): Promise<string | undefined>
  rename(name: string): Promise<string | undefined>
  confirmLoad(archive: ChatArchive): Promise<boolean>
  confirmDelete(archive: ChatArchive): Promise<boolean>
}

/** The archived conversations with an agent. Open chats update by themselves when their conversation is replaced. */
export function createChatArchives(page: Page, agentId: string, ask: ArchiveQuestions) {
  const archives = asyncHolder(() => fetchArchives(agentId))
  const busy = stateHolder(false)
  const moves = createRepeatable<ChatArchive>()
  const remove = removeSurely(deleteArchive)
  let isNewStarted = false
  // the previous page must also learn of a new conversation if the user goes back with the arrow
  page.onBack(() => {
    if (isNewStarted) page.close(true)
    return !isNewStarted
  })

  /** Saving and loading both create an archive. After a lost answer, a new one shows that the request has succeeded. */
  async function lookForNew() {
    const before = archives.state.get().value ?? (await fetchArchives(agentId))
    const known = before.map(({ id }) => id)
    return async () => (await fetchArchives(agentId)).find(({ id }) => !known.includes(id))
  }

  /**
   * If the current conversation is empty, loading creates no archive. Then the newest message shows whether it has
   * succeeded.
   */
  async function lookForLoaded(archive: ChatArchive) {
    const findNew = await lookForNew()
    return async () => {
      if (await findNew()) return archive
      const [archived, lines] = await Promise.all([fetchArchivedMessages(archive.id), fetchChatMessages(agentId)])
      const newest = readMicroChatMessages(lines).at(-1)
      return newest !== undefined && newest.id === archived.items[0]?.id && archive
    }
  }

  async function moveConversation(
    key: string,
    send: () => Promise<ChatArchive>,
    prepareLook: () => Promise<() => Promise<ChatArchive | false | undefined>>,
    failure: string,
  ) {
    busy.set(true)
    try {
      const look = await prepareLook()
      const sendAlone = () => changeConversation(conversationKeyOf(chatRoad, agentId), undefined, send)
      return await moves.run(key, sendAlone, look)
    } catch (error) {
      tellFailure(error, failure, showToast)
      return undefined
    } finally {
      busy.set(false)
    }
  }

  async function change(send: () => Promise<unknown>, done: string, failure: string) {
    try {
      await send()
      showToast(done)
    } catch (error) {
      tellFailure(error, failure, showToast)
    }
    await archives.refresh()
  }

  return {
    archives,
    busy: busy as Watchable<boolean>,

    async saveCurrent(): Promise<void> {
      const name = busy.get() ? undefined : await ask.nameNew()
      if (name === undefined || busy.get()) return
      const saved = await moveConversation(`save ${name}`, () => saveArchive(agentId, name), lookForNew, '存档失败')
      if (saved) {
        isNewStarted = true
        showToast(`已存档「${archiveName(saved)}」，新对话开始了`)
      }
      await archives.refresh()
    },

    /** Restores an archive. The page then closes, because the user wants to see the chat. */
    async load(archive: ChatArchive): Promise<void> {
      if (busy.get() || !(await ask.confirmLoad(archive)) || busy.get()) return
      const send = async () => {
        await loadArchive(archive.id)
        return archive
      }
      const look = () => lookForLoaded(archive)
      if (!(await moveConversation(`load ${archive.id}`, send, look, '读档失败'))) return
      showToast(`已读取「${archiveName(archive)}」`)
      page.close(true)
    },

    async rename({ id, name: known }: ChatArchive): Promise<void> {
      const name = await ask.rename(known)
      if (name && name !== known)
        await change(() => setSurely(() => renameArchive(id, name)), `已改名为「${name}」`, '改名失败')
    },

    async remove(archive: ChatArchive): Promise<void> {
      if (await ask.confirmDelete(archive))
        await change(() => remove(archive.id), `已删除「${archiveName(archive)}」`, '删除失败')
    },
  }
}

export type ChatArchives = ReturnType<typeof createChatArchives>
