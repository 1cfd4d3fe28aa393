import { stateHolder, type Watchable } from '@/core/holders'
import type { Page } from '@/core/router'
import { type ConversationArchive, fetchActiveArchive, fetchArchives } from '@/shared/archives'
import { changeConversation } from '@/shared/conversationChanges'
import { createRepeatable, UnclearAnswerError } from '@/shared/outbox'
import { showToast, tellFailure } from '@/ui/feedback'
import { createArchive, deleteArchive, renameArchive, switchArchive } from './api'

export interface ArchivesState {
  readonly archives: readonly ConversationArchive[]
  readonly loading: boolean
  /** The archives couldn't be loaded. Don't show this as an empty list. */
  readonly failed: boolean
  readonly creating: boolean
  readonly switching: boolean
}

export interface ArchivesHolder {
  readonly state: Watchable<ArchivesState>
  load(): Promise<void>
  startNew(): Promise<void>
  open(archive: ConversationArchive): Promise<void>
  rename(archive: ConversationArchive): Promise<void>
  changePersona(archive: ConversationArchive): Promise<void>
  remove(archive: ConversationArchive): Promise<void>
}

/** Questions to the user. Undefined and false mean that the user has cancelled. */
export interface ArchiveQuestions {
  nameNew(): Promise<string | undefined>
  rename(name: string): Promise<string | undefined>
  confirmOpen(name: string): Promise<boolean>
  /** Asks twice, because messages and memory are deleted for good. */
  confirmDelete(archive: ConversationArchive): Promise<boolean>
  /** Returns true if another persona was saved. */
  editPersona(agentId: string, archive: ConversationArchive): Promise<boolean>
}

export interface ArchivesInput {
  agentId: string
  /** The chat that opens the sheet. Other chats with the same agent reload by themselves. */
  page?: Page
  /** Called when another conversation has been opened, even if the sheet is closed by then. The chat must reload. */
  onConversationChanged: () => void
  /** Called when the persona of the open conversation has changed. */
  onActivePersonaChanged: () => void
}

export function createConversationArchives(input: ArchivesInput, ask: ArchiveQuestions): ArchivesHolder {
  const { agentId, page, onConversationChanged, onActivePersonaChanged } = input
  const state = stateHolder<ArchivesState>({
    archives: [],
    loading: true,
    failed: false,
    creating: false,
    switching: false,
  })

  async function load() {
    try {
      state.patch({ archives: await fetchArchives(agentId), loading: false, failed: false })
    } catch (error) {
      const { archives, loading } = state.get()
      state.patch({ loading: false, failed: loading || archives.length === 0 })
      console.debug('读取对话档案失败:', error)
    }
  }

  const moves = createRepeatable<unknown>()
  async function move(
    flag: 'creating' | 'switching',
    send: () => Promise<void>,
    done: string,
    fallback: string,
    isWanted: (openId: string) => boolean,
  ) {
    state.patch({ [flag]: true })
    try {
      // check this after a lost answer, or the chat would show one conversation and send messages to another
      await moves.run(done, send, async () => {
        const now = await fetchActiveArchive(agentId)
        if (!now) throw new Error('no conversation is open')
        return isWanted(now.id)
      })
    } catch (error) {
      state.patch({ [flag]: false })
      tellFailure(error, fallback, showToast)
      // the chat reloads, and shows whichever conversation is open now
      if (error instanceof UnclearAnswerError) onConversationChanged()
      else void load()
      return
    }
    showToast(done)
    onConversationChanged()
    state.patch({ [flag]: false })
  }

  async function change(send: () => Promise<void>, done: string, fallback: string) {
    try {
      await send()
      showToast(done)
    } catch (error) {
      tellFailure(error, fallback, showToast)
    }
    await load()
  }

  const follow = (send: () => Promise<void>) => () => changeConversation(agentId, page, send)
  const isMoving = () => state.get().creating || state.get().switching
  return {
    state,
    load: () => {
      state.patch({ loading: true })
      return load()
    },
    async startNew() {
      if (isMoving()) return
      const name = await ask.nameNew()
      if (name === undefined || isMoving()) return
      const known = new Set(state.get().archives.map(({ id }) => id))
      await move(
        'creating',
        follow(() => createArchive(agentId, name)),
        '新对话已开启',
        '开启新对话失败',
        (openId) => !known.has(openId),
      )
    },
    async open({ id, name, isActive }) {
      if (isActive || !id || isMoving() || !(await ask.confirmOpen(name)) || isMoving()) return
      await move(
        'switching',
        follow(() => switchArchive(id)),
        `已切换到「${name}」`,
        '切换对话失败',
        (openId) => openId === id,
      )
    },
    async rename({ id, source }) {
      // the list shows a default name for archives without one, but the input must be empty
      const known = typeof source.name === 'string' ? source.name : ''
      const name = id && (await ask.rename(known))
      if (name && name !== known) await change(() => renameArchive(id, name), `已改名为「${name}」`, '改名失败')
    },
    async changePersona(archive) {
      if (!archive.id || !(await ask.editPersona(agentId, archive))) return
      if (archive.isActive) onActivePersonaChanged()
      await load()
    },
    async remove(archive) {
      const { id, name, isActive } = archive
      if (isActive) return showToast('正在聊的档案不能删除，先切换到别的档案')
      if (id && (await ask.confirmDelete(archive)))
        await change(() => deleteArchive(id), `已删除「${name}」`, '删除档案失败')
    },
  }
}
