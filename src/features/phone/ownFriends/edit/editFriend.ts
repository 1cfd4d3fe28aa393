import { apiErrorTextOr } from '@/core/api'
import { stateHolder, type Watchable } from '@/core/holders'
import type { JsonObject } from '@/core/json'
import type { Page } from '@/core/router'
import { findChanges, joinChanges, joinKept, replacesNews, undoChanges, writeChanges } from '@/shared/formChanges'
import { readWithFiles } from '@/shared/keptFiles'
import { keepWork } from '@/shared/keptWork'
import { mayReplaceTexts } from '@/shared/mayReplaceTexts'
import { createRestoredWork } from '@/shared/restoredWork'
import { showToast, tellFailure } from '@/ui/feedback'
import { fetchAgentRecord, updateFriendAgent } from '../api'
import { findFault, hasBasics } from '../form/draftChecks'
import { EMPTY_DRAFT, type FriendAgentDraft, type FriendAgentWork } from '../form/friendAgentDraft'
import { createFriendAgentForm, type FormTools } from '../form/friendAgentForm'
import { readAgentId, readFriendAgent } from '../form/friendAgentJson'
import { announceChange, editName } from '../manage/managedAgents'

export interface EditState {
  readonly phase: 'loading' | 'ready' | 'failed'
  /** Stays true after a success, until the page is closed. */
  readonly saving: boolean
  /** Why the agent can't be shown. */
  readonly errorText: string
}

export function createFriendEdit(page: Pick<Page, 'alive' | 'onClose'>, givenId: string, tools?: FormTools) {
  const state = stateHolder<EditState>({ phase: 'loading', saving: false, errorText: '' })
  const form = createFriendAgentForm(page, { first: EMPTY_DRAFT, ratios: ['own', 1], tools })
  const restored = createRestoredWork()
  let agentId = givenId.trim()
  let record: JsonObject = {}
  let saved: FriendAgentDraft | undefined
  /** The draft that was sent last. It may have been saved although the answer got lost. */
  let unheard: FriendAgentDraft | undefined

  const kept = keepWork(page, {
    name: () => editName(givenId),
    state: form.changes,
    write: () => saved && writeChanges<FriendAgentWork>(saved, form.readWork()),
  })

  async function restore() {
    const text = await kept.start().catch(() => undefined)
    const left = text && (await readWithFiles(text))
    const changes = joinKept<FriendAgentWork>(left, form.read())
    if (!changes || !page.alive) return
    const before = form.read()
    form.patch(changes)
    // it was saved after all, although the answer got lost
    if (saved && !findChanges<FriendAgentWork>(saved, form.readWork())) return
    restored.offer(
      () => form.patch(undoChanges<FriendAgentWork>(changes, before, form.readWork())),
      replacesNews(left, before),
    )
  }

  async function load() {
    state.patch({ phase: 'loading' })
    if (!agentId) return state.patch({ phase: 'failed', errorText: '缺少 model_id' })
    try {
      record = await fetchAgentRecord(agentId)
    } catch (error) {
      return state.patch({ phase: 'failed', errorText: apiErrorTextOr(error, '获取智能体信息失败') })
    }
    if (!page.alive) return
    agentId = readAgentId(record) ?? agentId
    form.patch(readFriendAgent(record))
    saved = form.read()
    // the user must be able to write even if this fails
    await restore().catch(console.error)
    state.patch({ phase: 'ready' })
  }

  /**
   * Another page or device may have saved the agent since. Its changes are kept, except in fields that were also
   * changed here. Returns false if the user doesn't want to save then. If the agent can't be loaded, saving fails,
   * because it could overwrite such changes.
   */
  async function takeNews(): Promise<boolean> {
    const latest = await fetchAgentRecord(agentId)
    if (!saved || JSON.stringify(latest) === JSON.stringify(record)) return true
    const news = readFriendAgent(latest)
    if (!(await mayReplaceTexts(saved, form.read(), news, unheard))) return false
    form.patch(joinChanges(saved, form.read(), news, unheard))
    record = latest
    saved = news
    return true
  }

  const canSave = () => {
    const { phase, saving } = state.get()
    return phase === 'ready' && !saving && !form.picking.get() && hasBasics(form.read())
  }

  return {
    form,
    state: state as Watchable<EditState>,
    restored,
    ready: load(),
    load,

    /** Returns the saved agent, or undefined if it wasn't saved. */
    async save() {
      if (!canSave()) return void showToast('请至少填写名称、设定和介绍')
      form.addTag()
      const fault = findFault(form.read())
      if (fault) return form.tellFault(fault)
      state.patch({ saving: true })
      restored.close()
      try {
        await form.settle()
        if (!(await takeNews())) return void state.patch({ saving: false })
        // the user has left during the upload, so pictures may be missing
        if (!page.alive) return undefined
        const draft = form.read()
        const clash = findFault(draft)
        if (clash) {
          state.patch({ saving: false })
          return form.tellFault(clash)
        }
        unheard = draft
        await updateFriendAgent(agentId, draft, record)
        saved = draft
        void kept.forget()
        announceChange()
        showToast('智能体保存成功', { place: 'centre' })
        return { agentId, name: draft.name.trim(), avatarUrl: draft.avatarUrl }
      } catch (error) {
        state.patch({ saving: false })
        void kept.update()
        if (page.alive) tellFailure(error, '保存失败，请稍后重试', showToast)
        return undefined
      }
    },
  }
}
