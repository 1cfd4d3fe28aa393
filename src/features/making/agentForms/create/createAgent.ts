import { apiErrorTextOr, isFailureTold } from '@/core/api'
import { stateHolder, type Watchable } from '@/core/holders'
import type { Page } from '@/core/router'
import { announceSavedAgent } from '@/shared/agents'
import { readChanges, undoChanges, writeChanges } from '@/shared/formChanges'
import { keepWork } from '@/shared/keptWork'
import { createRepeatable, isRefusal, type OpenRequest } from '@/shared/outbox'
import type { PictureFieldOptions } from '@/shared/pictureField'
import { createRestoredWork } from '@/shared/restoredWork'
import { showToast } from '@/ui/feedback'
import { type AgentDraft, EMPTY_DRAFT, keptNameOf } from '../agentDraft'
import { createAgentForm } from '../agentForm'
import { draftToJson, isBegunCommand, isCompleteCommand } from '../agentJson'
import { createModel, deleteDraft, editModel, fetchDraft, hasDraft, saveDraft } from '../api'
import { checkDialogueExamples, checkWorldBook, missingRequiredFields, UPLOADING } from '../formChecks'
import { readAgentDraft } from '../readAgentDraft'
import {
  bodyIn,
  draftIn,
  findAgent,
  findLeftCreations,
  goOnInAgent,
  isStillAsSent,
  type KeptCreation,
  readWhole,
  writeEdit,
} from './leftCreation'
import { saveRest } from './saveRest'
import { settingTemplate } from './settingTemplate'

export interface CreationState {
  readonly loadingDraft: boolean
  /** Why the draft could not be loaded. */
  readonly loadFailure?: string
  readonly savingDraft: boolean
  /** Stays on after a success, until the page has closed: a second tap would make a second agent. */
  readonly submitting: boolean
  /** The first field that an attempt to publish found empty. */
  readonly missing?: { readonly part: string }
}

const CROP = { title: '裁剪智能体形象', ratios: [9 / 16], maxWidth: 1080, maxHeight: 1920, quality: 90 } as const

const UNHEARD = '没有收到结果，智能体可能已经创建。请检查网络后再点一次，不会重复创建'

const normalizeDraftId = (id: string | undefined): string | undefined => {
  const text = id?.trim() ?? ''
  return ['', 'null', 'undefined'].includes(text) ? undefined : text
}

/** The form for a new agent, from the blank page or a draft to its publishing. */
export function createAgentCreation(
  page: Pick<Page, 'alive' | 'onClose'>,
  givenDraftId?: string,
  tools?: PictureFieldOptions['tools'],
) {
  const givenId = normalizeDraftId(givenDraftId)
  let draftId = givenId
  const state = stateHolder<CreationState>({ loadingDraft: true, savingDraft: false, submitting: false })
  const form = createAgentForm(page, draftId ? EMPTY_DRAFT : { ...EMPTY_DRAFT, setting: settingTemplate }, {
    crop: CROP,
    pick: { quality: 95 },
    failure: '智能体形象上传失败，请重试',
    tools,
  })
  const read = () => form.draft.get()

  // a draft holds no display rules: those are compared by themselves
  const takeSnapshot = () => ({ json: JSON.stringify(draftToJson(read())), displayRules: read().displayRules })
  let saved: ReturnType<typeof takeSnapshot> | undefined
  const hasUnsavedChanges = () => {
    const now = takeSnapshot()
    return saved !== undefined && (now.json !== saved.json || now.displayRules !== saved.displayRules)
  }

  /** What the service has of the form: neither display rules nor commands that are only begun. */
  const readSavable = (): AgentDraft => {
    const draft = read()
    return { ...draft, displayRules: [], commands: draft.commands.filter(isCompleteCommand) }
  }
  let savedDraft = readSavable()
  const makeAgent = createRepeatable<string>()
  const makeDraft = createRepeatable<string | undefined>()
  /** The draft as it was saved after the agent had gone out: should that be made after all, it takes its draft along. */
  let laterDraft: OpenRequest | undefined

  const kept = keepWork(page, {
    // words whose draft is gone stay where the draft box finds them
    name: () => keptNameOf(draftId ?? givenId),
    state: form.draft,
    write: () => {
      const commands = read().commands.filter(isBegunCommand)
      const sentAgent = makeAgent.findOpen()
      const sentDraft = makeDraft.findOpen() ?? (sentAgent && laterDraft)
      const sent = { ...(sentAgent && { sentAgent }), ...(sentDraft && { sentDraft }) }
      return writeChanges<KeptCreation>(savedDraft, { ...read(), commands, ...sent })
    },
  })

  const restored = createRestoredWork()

  /** Puts back what was left here unsaved. Answers whether the form has given way to that for an agent made of it. */
  async function restore(): Promise<boolean> {
    const stored = readChanges<KeptCreation>(await kept.start().catch(() => undefined), read())
    if (!stored) return false
    const { sentAgent, sentDraft, ...changes } = stored
    const found = givenId && !draftId ? readWhole(stored) : changes
    const before = read()
    // an agent takes its draft along
    const agentId = sentAgent && !draftId ? await findAgent(sentAgent).catch(() => undefined) : undefined
    if (!page.alive) return false
    if (sentAgent && agentId) {
      const edit = writeEdit(sentAgent, { ...before, ...found })
      if (!edit && !givenId) {
        // whoever writes a new one now must not change the last one
        await kept.forget()
        announceSavedAgent(agentId)
        showToast('上次写的智能体已经创建好了')
        return false
      }
      if (await goOnInAgent(agentId, edit, kept.forget).catch(() => false)) return true
    }
    form.patch(found)
    if (sentAgent) makeAgent.resume(sentAgent, (id) => createModel(bodyIn(sentAgent), id))
    if (sentDraft) makeDraft.resume(sentDraft, (id) => saveDraft(bodyIn(sentDraft), id))
    // what a draft doesn't hold belongs to it all the same
    if (takeSnapshot().json === saved?.json) saved = takeSnapshot()
    else
      restored.offer(() => {
        makeAgent.forget()
        makeDraft.forget()
        form.patch(undoChanges(found, before, read()))
      })
    return false
  }

  /** Deleted on another device, or an agent was made of it; but words of it are still here. */
  const isLeft = async (id: string) =>
    (await findLeftCreations()).some((left) => left.draftId === id) && !(await hasDraft(id))

  async function load() {
    state.patch({ loadingDraft: true, loadFailure: undefined })
    try {
      if (draftId) form.patch(readAgentDraft(await fetchDraft(draftId)))
    } catch (error) {
      if (!draftId || !(await isLeft(draftId).catch(() => false)))
        return state.patch({ loadingDraft: false, loadFailure: apiErrorTextOr(error, '请稍后重试') })
      draftId = undefined
    }
    saved = takeSnapshot()
    savedDraft = readSavable()
    if (!(await restore())) state.patch({ loadingDraft: false })
  }
  const ready = load()

  /** The draft that was saved unheard of. What was written on from the draft box since must not be written over. */
  async function settleDraft(key: string): Promise<string | undefined> {
    const sent = makeDraft.findOpen()
    return makeDraft.settle(key, async (id) => (id && sent && (await isStillAsSent(id, sent)) ? id : undefined))
  }

  async function sendAgent(draft: AgentDraft): Promise<string> {
    // the draft that the agent is made of goes with it, also one of which nobody has heard
    draftId ??= await settleDraft('').catch(() => undefined)
    const body = draftToJson(draft, draftId)
    const key = JSON.stringify(body)
    const sent = makeAgent.findOpen()
    const earlier = await makeAgent.settle(key, async (agentId) => {
      if (agentId) await editModel(draft, agentId)
      return agentId
    })
    // what was saved as a draft after the agent had gone out would make a second one
    if (earlier !== undefined && draftId && sent && draftIn(sent) !== draftId)
      await deleteDraft(draftId).catch(() => {})
    if (earlier !== undefined) return earlier
    const making = makeAgent.run(key, (id) => createModel(body, id))
    laterDraft = undefined
    // whoever opens the app again would make it a second time
    kept.update()
    return making
  }

  async function sendDraft(): Promise<void> {
    const sent = takeSnapshot()
    const sentDraft = readSavable()
    const draft = read()
    const write = () => draftToJson(draft, draftId)
    draftId ??= await settleDraft(JSON.stringify(write()))
    const body = write()
    const saving = makeDraft.run(JSON.stringify(body), (id) => saveDraft(body, id))
    const request = makeDraft.findOpen()
    kept.update()
    try {
      draftId = await saving
    } catch (error) {
      if (!draftId || !isRefusal(error) || (await hasDraft(draftId)) || !page.alive) throw error
      // deleted on another device, or an agent was made of it there
      draftId = undefined
      return sendDraft()
    }
    saved = sent
    savedDraft = sentDraft
    laterDraft = makeAgent.findOpen() && request
    // whoever is told that it is safe may close the app at once
    await kept.update()
  }

  return {
    form,
    state: state as Watchable<CreationState>,
    restored,
    /** When the form is filled. */
    ready,
    load,
    hasUnsavedChanges,
    forget: kept.forget,

    /** Answers the new agent's id, empty when the service gave none; nothing when it was not made. */
    async publish(): Promise<string | undefined> {
      if (state.get().submitting || state.get().loadingDraft) return undefined
      const draft = read()
      if (form.picture.state.get().uploading) return void showToast(UPLOADING)
      const missing = missingRequiredFields(draft)
      if (!draft.categoryId) void form.categories.ensure()
      const [first] = missing
      if (first) {
        state.patch({ missing: { part: first } })
        return void showToast(`请完善以下必填项：${missing.join('、')}`, { long: true })
      }
      const fault = checkDialogueExamples(draft.dialogueExamples) ?? checkWorldBook(draft.worldBook)
      if (fault) return void showToast(fault)

      state.patch({ submitting: true })
      restored.close()
      try {
        const agentId = await sendAgent(draft)
        const notice = agentId ? await saveRest(agentId, draft) : undefined
        saved = takeSnapshot()
        await kept.forget()
        announceSavedAgent(agentId)
        if (page.alive) showToast(notice ?? '创建成功！', { long: notice !== undefined, place: 'centre' })
        return agentId
      } catch (error) {
        state.patch({ submitting: false })
        kept.update()
        const reason = isRefusal(error) ? `创建失败：${apiErrorTextOr(error, '请稍后重试')}` : UNHEARD
        if (!isFailureTold(error)) showToast(reason, { long: true })
        return undefined
      }
    },

    /** Answers whether the draft is safe now. The form gives way when an agent was made of it already. */
    async saveDraft(): Promise<boolean> {
      if (state.get().savingDraft) return false
      if (form.picture.state.get().uploading) {
        showToast(UPLOADING)
        return false
      }
      state.patch({ savingDraft: true })
      restored.close()
      try {
        const sent = makeAgent.findOpen()
        const agentId = sent && draftIn(sent) === draftId ? await findAgent(sent) : undefined
        // by now the next user of the phone may be there
        if (!page.alive) return false
        if (sent && agentId) {
          await goOnInAgent(agentId, writeEdit(sent, read()), kept.forget)
          return false
        }
        await sendDraft()
        return true
      } catch (error) {
        if (!isFailureTold(error)) showToast('草稿保存失败')
        return false
      } finally {
        state.patch({ savingDraft: false })
      }
    },
  }
}
