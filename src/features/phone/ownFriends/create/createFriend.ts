import { apiErrorTextOr, isFailureTold } from '@/core/api'
import { stateHolder, type Watchable } from '@/core/holders'
import type { Page } from '@/core/router'
import { readChanges, undoChanges, writeChanges } from '@/shared/formChanges'
import { keepWork } from '@/shared/keptWork'
import { changeSurely, failUnclear, isRefusal } from '@/shared/outbox'
import { createRestoredWork } from '@/shared/restoredWork'
import { showToast } from '@/ui/feedback'
import { createFriendAgent, fetchAgentRecord, fetchManagedAgents, updateFriendAgent } from '../api'
import { findFault } from '../form/draftChecks'
import { type FriendAgentDraft, NEW_DRAFT } from '../form/friendAgentDraft'
import { createFriendAgentForm, type FormTools } from '../form/friendAgentForm'
import { readFriendAgent } from '../form/friendAgentJson'
import { announceChange, managedAgents } from '../manage/managedAgents'
import { createStoredDraft } from './storedDraft'

export interface CreationState {
  readonly loading: boolean
  readonly savingDraft: boolean
  /** Stays on after a success, until the page has closed. */
  readonly submitting: boolean
  /** Nobody knows whether the account has a draft. */
  readonly isDraftMissing: boolean
}

/** A new agent that went out and has no clear answer yet, with what tells it from those that were there before. */
interface Attempt {
  readonly name: string
  readonly phoneNumber: string
  /** As far as the list had been loaded: making an agent doesn't wait for it. */
  readonly knownIds: readonly string[]
}

/** Kept on the device, beside what no draft of the account has. */
interface KeptCreation extends FriendAgentDraft {
  readonly attempt?: Attempt
  /** It was written while nobody could see that draft. */
  readonly isBlind?: boolean
}

const UNHEARD = '没有收到结果，智能体可能已经创建。请检查网络后再点一次，不会重复创建'

/** Nothing when it wasn't made. Fails when nobody can tell. */
async function findMade({ name, phoneNumber, knownIds }: Attempt): Promise<string | undefined> {
  for (const { agentId, name: ownName } of await fetchManagedAgents()) {
    if (ownName !== name || knownIds.includes(agentId)) continue
    if (readFriendAgent(await fetchAgentRecord(agentId)).phoneNumber === phoneNumber) return agentId
  }
  return undefined
}

/** What was written without seeing the account's draft: long texts go behind those that stand there. */
function addBlindly(draft: FriendAgentDraft, written: Partial<FriendAgentDraft>): Partial<FriendAgentDraft> {
  const join = (before: string, added = '') => {
    if (before.includes(added)) return before
    return added.includes(before) ? added : `${before}\n${added}`
  }
  return {
    ...written,
    setting: join(draft.setting, written.setting),
    introduction: join(draft.introduction, written.introduction),
  }
}

/** The form for a new agent of the messenger. */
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
  let attempt: Attempt | undefined
  let saved = form.read()

  const kept = keepWork(page, {
    name: () => 'friend-create',
    state: form.changes,
    write() {
      const draft = form.read()
      const isBlind = state.get().isDraftMissing && writeChanges(saved, draft) !== undefined
      return writeChanges<KeptCreation>(saved, { ...draft, ...(attempt && { attempt }), ...(isBlind && { isBlind }) })
    },
  })

  /** What was written meanwhile stays. Fails when the account can't be asked. */
  async function loadDraft() {
    // a picture that only this device has would give way to the draft's
    await form.settle()
    const draft = await stored.load()
    state.patch({ isDraftMissing: false })
    if (!draft || !page.alive) return
    const written = readChanges<FriendAgentDraft>(writeChanges(saved, form.read()))
    form.patch({ ...draft, ...(written && addBlindly(draft, written)) })
    saved = draft
    showToast('已恢复上次保存的智能体草稿')
  }

  async function restore() {
    const found = readChanges<KeptCreation>(await kept.start().catch(() => undefined))
    if (!found || !page.alive) return
    const { attempt: lastAttempt, isBlind, ...written } = found
    const changes = isBlind ? addBlindly(saved, written) : written
    attempt = lastAttempt
    const before = form.read()
    form.patch(changes)
    // saved after all, without anybody hearing of it
    if (!writeChanges(saved, form.read())) return
    restored.offer(() => form.patch(undoChanges(changes, before, form.read())))
  }

  async function open() {
    await loadDraft().catch(() => state.patch({ isDraftMissing: true }))
    await restore()
    state.patch({ loading: false })
    void managedAgents.ensure()
  }

  /** One that was made without anybody hearing of it is changed, in place of a second one. */
  async function send(draft: FriendAgentDraft): Promise<string> {
    const made = attempt && (await findMade(attempt).catch(failUnclear))
    if (made) {
      await updateFriendAgent(made, draft)
      return made
    }
    const { value: known = [] } = managedAgents.state.get()
    const sent = {
      name: draft.name.trim(),
      phoneNumber: draft.phoneNumber.trim(),
      knownIds: known.map(({ agentId }) => agentId),
    }
    attempt = sent
    // whoever opens the app again would make it a second time
    void kept.update()
    try {
      return await changeSurely(
        () => createFriendAgent(draft),
        () => findMade(sent),
      )
    } catch (error) {
      if (isRefusal(error)) attempt = undefined
      throw error
    }
  }

  const isBusy = () => {
    const { loading, savingDraft, submitting } = state.get()
    return loading || savingDraft || submitting || form.picking.get()
  }

  function findFirstFault(): string | undefined {
    const { avatar, background } = form.pictures
    if (!avatar.state.get().shown) return '请上传智能体头像'
    if (!background.state.get().shown) return '请上传主页背景图片'
    return findFault(form.read())
  }

  return {
    form,
    state: state as Watchable<CreationState>,
    restored,
    isBusy,
    /** When the form is filled. */
    ready: open(),

    async retryDraft() {
      await loadDraft().catch((error) => !isFailureTold(error) && showToast(apiErrorTextOr(error, '草稿加载失败')))
    },

    async saveDraft() {
      if (isBusy()) return
      state.patch({ savingDraft: true })
      restored.close()
      try {
        // or it would take the place of one that was never seen
        if (state.get().isDraftMissing) await loadDraft()
        const draft = await form.settle()
        await stored.save(draft)
        saved = draft
        void kept.update()
        showToast('草稿已保存到账号')
      } catch (error) {
        if (!isFailureTold(error)) showToast(`草稿保存失败：${apiErrorTextOr(error, '请稍后重试')}`)
      } finally {
        state.patch({ savingDraft: false })
      }
    },

    /** Answers the new agent, its id empty when the service gave none; nothing when it was not made. */
    async create() {
      if (isBusy()) return undefined
      form.addTag()
      const fault = findFirstFault()
      if (fault) return void showToast(fault)
      state.patch({ submitting: true })
      restored.close()
      try {
        const draft = await form.settle()
        const agentId = await send(draft)
        attempt = undefined
        void kept.forget()
        // one that nobody has seen waits for the next agent
        if (!state.get().isDraftMissing)
          await stored.remove().catch((error) => console.debug('清理智能体创建草稿失败:', error))
        announceChange()
        showToast('智能体创建成功')
        return { agentId, name: draft.name.trim(), avatarUrl: draft.avatarUrl }
      } catch (error) {
        state.patch({ submitting: false })
        void kept.update()
        const isUnsure = attempt && !isRefusal(error)
        const reason = isUnsure ? UNHEARD : apiErrorTextOr(error, '创建失败，请稍后重试')
        if (!isFailureTold(error)) showToast(reason, { long: true })
        return undefined
      }
    },
  }
}

export type FriendCreation = ReturnType<typeof createFriendCreation>
