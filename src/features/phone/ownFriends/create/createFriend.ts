import { apiErrorTextOr, isFailureTold } from '@/core/api'
import { stateHolder, type Watchable } from '@/core/holders'
import type { Page } from '@/core/router'
import { findChanges, readChanges, undoChanges, writeChanges } from '@/shared/formChanges'
import { readWithFiles } from '@/shared/keptFiles'
import { keepWork } from '@/shared/keptWork'
import { isRefusal } from '@/shared/outbox'
import { createRestoredWork } from '@/shared/restoredWork'
import { showToast, tellFailure } from '@/ui/feedback'
import { type Fault, findFault } from '../form/draftChecks'
import { type FriendAgentWork, NEW_DRAFT } from '../form/friendAgentDraft'
import { createFriendAgentForm, type FormTools } from '../form/friendAgentForm'
import { announceChange, managedAgents } from '../manage/managedAgents'
import { addWritten } from './addWritten'
import { type Attempt, createMaking, printOf } from './making'
import { createStoredDraft } from './storedDraft'

export interface CreationState {
  readonly loading: boolean
  readonly savingDraft: boolean
  /** Stays true after a success, until the page is closed. */
  readonly submitting: boolean
  /** True if the account's draft couldn't be loaded. */
  readonly isDraftMissing: boolean
}

/** What is stored on the device, because the account's draft doesn't contain it. */
interface KeptCreation extends FriendAgentWork {
  readonly attempt?: Attempt
  /** The revision of the account's draft that the changes are based on. Undefined if it couldn't be loaded. */
  readonly base?: number | undefined
}

const RESTORED = '已恢复上次保存的智能体草稿'
const UNHEARD = '没有收到结果，智能体可能已经创建。请检查网络后再点一次，不会重复创建'

export function createFriendCreation(page: Pick<Page, 'alive' | 'onClose'>, tools?: FormTools) {
  const state = stateHolder<CreationState>({
    loading: true,
    savingDraft: false,
    submitting: false,
    isDraftMissing: false,
  })
  const form = createFriendAgentForm(page, { first: NEW_DRAFT, ratios: ['own', 1, 4 / 3, 16 / 9], tools })
  const stored = createStoredDraft()
  const restored = createRestoredWork()
  const making = createMaking(() => kept.update())
  /** The draft that the account has. */
  let saved = form.read()

  const kept = keepWork(page, {
    name: () => 'friend-create',
    state: form.changes,
    write() {
      const work = form.readWork()
      const attempt = making.findOpen()
      if (!attempt && !findChanges<FriendAgentWork>(saved, work)) return undefined
      return writeChanges<KeptCreation>(saved, { ...work, attempt, base: stored.base() })
    },
  })

  /**
   * Adds what another page or device has saved in the account's draft since. What was written here stays. Returns
   * whether there was something new. Rejects if the draft can't be loaded.
   */
  async function loadDraft(): Promise<boolean> {
    // upload the pictures first, because the draft would replace those that only this device has
    await form.settle()
    const draft = await stored.loadNews()
    state.patch({ isDraftMissing: false })
    if (!draft || !page.alive) return false
    form.patch({ ...draft, ...addWritten(draft, saved, form.read()) })
    saved = draft
    return true
  }

  /** Deletes the drafts after the agent was created. If this fails, the next visit does it. */
  async function clearUp() {
    try {
      await stored.remove()
    } catch (error) {
      return console.debug('清理智能体创建草稿失败:', error)
    }
    making.forget()
    await kept.forget()
  }

  /** Restores what was written at the last visit, unless it has already become an agent whose answer got lost. */
  async function restore() {
    const text = await kept.start().catch(() => undefined)
    const found = readChanges<KeptCreation>(text && (await readWithFiles(text)), form.read())
    if (!found || !page.alive) return
    const { attempt, base, ...written } = found
    const isSeen = stored.base() === undefined || stored.base() === base
    const changes = isSeen ? written : addWritten(saved, NEW_DRAFT, { ...NEW_DRAFT, ...written })
    const before = form.read()
    form.patch(changes)
    if (attempt && (await making.resume(attempt))) {
      const isWhole = attempt.print === printOf(form.read())
      showToast(`「${attempt.name}」已经创建成功${isWhole ? '' : '，之后写的内容还在这里'}`, { long: !isWhole })
      if (isWhole) {
        form.patch(NEW_DRAFT)
        saved = form.read()
        return clearUp()
      }
    }
    void kept.update()
    // it was saved after all, although the answer got lost
    if (!findChanges<FriendAgentWork>(saved, form.readWork())) return
    restored.offer(() => {
      making.forget()
      form.patch(undoChanges<FriendAgentWork>(changes, before, form.readWork()))
    })
  }

  async function open() {
    try {
      if (await loadDraft()) showToast(RESTORED)
    } catch {
      state.patch({ isDraftMissing: true })
    }
    // the user must be able to write even if this fails
    await restore().catch(console.error)
    state.patch({ loading: false })
    void managedAgents.ensure()
  }

  const isBusy = () => {
    const { loading, savingDraft, submitting } = state.get()
    return loading || savingDraft || submitting || form.picking.get()
  }

  function findFirstFault(): Fault | undefined {
    const { avatar, background } = form.pictures
    if (!avatar.state.get().shown) return { text: '请上传智能体头像', part: 'pictures' }
    if (!background.state.get().shown) return { text: '请上传主页背景图片', part: 'pictures' }
    return findFault(form.read())
  }

  return {
    form,
    state: state as Watchable<CreationState>,
    restored,
    isBusy,
    /** Resolves when the form can be used. */
    ready: open(),

    async retryDraft() {
      try {
        if (await loadDraft()) showToast(RESTORED)
      } catch (error) {
        tellFailure(error, '草稿加载失败', showToast)
      }
    },

    async saveDraft() {
      if (isBusy()) return
      state.patch({ savingDraft: true })
      restored.close()
      try {
        // otherwise this could overwrite a draft that this page doesn't know
        await loadDraft()
        const draft = await form.settle()
        if (!page.alive) return
        await stored.save(draft)
        saved = draft
        void kept.update()
        showToast('草稿已保存到账号')
      } catch (error) {
        if (page.alive && !isFailureTold(error)) showToast(`草稿保存失败：${apiErrorTextOr(error, '请稍后重试')}`)
      } finally {
        state.patch({ savingDraft: false })
      }
    },

    /** Returns the new agent, or undefined if it wasn't created. The id is empty if the service hasn't returned it. */
    async create() {
      if (isBusy()) return undefined
      form.addTag()
      const fault = findFirstFault()
      if (fault) return form.tellFault(fault)
      state.patch({ submitting: true })
      restored.close()
      try {
        const draft = await form.settle()
        // the user has left during the upload, so pictures may be missing
        if (!page.alive) return undefined
        const agentId = await making.send(draft)
        await clearUp()
        announceChange()
        showToast('智能体创建成功', { place: 'centre' })
        return { agentId, name: draft.name.trim(), avatarUrl: draft.avatarUrl }
      } catch (error) {
        state.patch({ submitting: false })
        void kept.update()
        const isUnsure = making.findOpen() && !isRefusal(error)
        const reason = isUnsure ? UNHEARD : apiErrorTextOr(error, '创建失败，请稍后重试')
        if (page.alive && !isFailureTold(error)) showToast(reason, { long: true })
        return undefined
      }
    },
  }
}
