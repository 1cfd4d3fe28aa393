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
  /** Nothing is known: an empty list would be a lie. */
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

/** What the user is asked; nothing and false mean that they leave it. */
export interface ArchiveQuestions {
  nameNew(): Promise<string | undefined>
  rename(name: string): Promise<string | undefined>
  confirmOpen(name: string): Promise<boolean>
  /** Twice, as messages and memory go for good. */
  confirmDelete(archive: ConversationArchive): Promise<boolean>
  /** True when another persona was stored. */
  editPersona(archive: ConversationArchive): Promise<boolean>
}

export interface ArchivesInput {
  agentId: string
  /** The chat that asks. Others with the same agent, also in other tabs, follow by themselves. */
  page?: Page
  /** Another conversation is open now. Called also when the sheet is long closed: the chat must not show the old one. */
  onConversationChanged: () => void
  /** The next reply goes by another persona. */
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
      // after a lost answer the chat would show one conversation and send into another
      await moves.run(done, send, async () => {
        const now = await fetchActiveArchive(agentId)
        if (!now) throw new Error('no conversation is open')
        return isWanted(now.id)
      })
    } catch (error) {
      state.patch({ [flag]: false })
      tellFailure(error, fallback, showToast)
      // loaded anew, the chat shows the conversation that is open, or that it can't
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
      // one without a name begins with none, whatever it is called in the list
      const known = typeof source.name === 'string' ? source.name : ''
      const name = id && (await ask.rename(known))
      if (name && name !== known) await change(() => renameArchive(id, name), `已改名为「${name}」`, '改名失败')
    },
    async changePersona(archive) {
      if (!archive.id || !(await ask.editPersona(archive))) return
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
