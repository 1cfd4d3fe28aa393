import { apiErrorTextOr, isFailureTold } from '@/core/api'
import { stateHolder, type Watchable } from '@/core/holders'
import { asJsonObject, parseJson } from '@/core/json'
import type { Page } from '@/core/router'
import { announceSavedAgent } from '@/shared/agents'
import { readChanges, undoChanges, writeChanges } from '@/shared/formChanges'
import { keepWork, leaveWork } from '@/shared/keptWork'
import { createRepeatable, isRefusal, type OpenRequest } from '@/shared/outbox'
import type { PictureFieldOptions } from '@/shared/pictureField'
import { createRestoredWork } from '@/shared/restoredWork'
import { showToast, tellFailure } from '@/ui/feedback'
import { type AgentDraft, EMPTY_DRAFT, keptEditOf, keptNameOf } from '../agentDraft'
import { createAgentForm } from '../agentForm'
import { draftToJson, isBegunCommand, isCompleteCommand } from '../agentJson'
import { createModel, editModel, fetchDraft, saveCommands, saveDisplayRules, saveDraft } from '../api'
import type { UnsavedLists } from '../edit/unsavedList'
import { checkDialogueExamples, checkWorldBook, missingRequiredFields, UPLOADING } from '../formChecks'
import { readAgentDraft } from '../readAgentDraft'
import { settingTemplate } from './settingTemplate'

export interface CreationState {
  readonly loadingDraft: boolean
  readonly savingDraft: boolean
  /** Stays on after a success, until the page has closed: a second tap would make a second agent. */
  readonly submitting: boolean
  /** The first field that an attempt to publish found empty. */
  readonly missing?: { readonly part: string }
}

/** What is kept on the device of an agent that is not made yet. */
interface KeptCreation extends AgentDraft {
  /** What went out, while nobody knows whether it was made. */
  readonly sentAgent?: OpenRequest
  readonly sentDraft?: OpenRequest
}

const CROP = { title: '裁剪智能体形象', ratios: [9 / 16], maxWidth: 1080, maxHeight: 1920, quality: 90 } as const

const UNHEARD = '没有收到结果，智能体可能已经创建。请检查网络后再点一次，不会重复创建'

const normalizeDraftId = (id: string | undefined): string | undefined => {
  const text = id?.trim() ?? ''
  return ['', 'null', 'undefined'].includes(text) ? undefined : text
}

const bodyIn = ({ key }: OpenRequest) => asJsonObject(parseJson(key)) ?? {}

/** The form for a new agent, from the blank page or a draft to its publishing. */
export function createAgentCreation(
  page: Pick<Page, 'alive' | 'onClose'>,
  givenDraftId?: string,
  tools?: PictureFieldOptions['tools'],
) {
  let draftId = normalizeDraftId(givenDraftId)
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
  /** The draft that could not be loaded. What is written then is kept beside it, and not in place of another agent. */
  let missingId: string | undefined

  const kept = keepWork(page, {
    name: () => keptNameOf(draftId ?? missingId),
    state: form.draft,
    write: () => {
      const commands = read().commands.filter(isBegunCommand)
      const [sentAgent, sentDraft] = [makeAgent.findOpen(), makeDraft.findOpen()]
      const sent = { ...(sentAgent && { sentAgent }), ...(sentDraft && { sentDraft }) }
      return writeChanges<KeptCreation>(savedDraft, { ...read(), commands, ...sent })
    },
  })

  async function loadDraft(id: string) {
    try {
      form.patch(readAgentDraft(await fetchDraft(id)))
    } catch (error) {
      // with its id a later save would write the blank form over the stored draft
      draftId = undefined
      missingId = id
      if (page.alive) tellFailure(error, '草稿加载失败')
    }
  }

  const restored = createRestoredWork()

  /** Puts back what was left here unsaved. */
  async function restore() {
    const stored = readChanges<KeptCreation>(await kept.start().catch(() => undefined), read())
    if (!stored) return
    const { sentAgent, sentDraft, ...found } = stored
    const before = read()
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
  }

  async function open() {
    if (draftId) await loadDraft(draftId)
    saved = takeSnapshot()
    savedDraft = readSavable()
    await restore()
    state.patch({ loadingDraft: false })
  }
  const ready = open()

  async function sendAgent(draft: AgentDraft): Promise<string> {
    // the draft that the agent is made of goes with it, also one of which nobody has heard
    draftId ??= await makeDraft.settle('').catch(() => undefined)
    const body = draftToJson(draft, draftId)
    const key = JSON.stringify(body)
    const earlier = await makeAgent.settle(key, async (agentId) => {
      if (agentId) await editModel(draft, agentId)
      return agentId
    })
    if (earlier !== undefined) return earlier
    const making = makeAgent.run(key, (id) => createModel(body, id))
    // whoever opens the app again would make it a second time
    kept.update()
    return making
  }

  /** The agent stands, whatever becomes of these; answers what to tell. What wasn't taken waits in the form for changes. */
  async function saveRest(agentId: string): Promise<string | undefined> {
    const { commands, displayRules } = read()
    let notice: string | undefined
    let unsaved: UnsavedLists = {}
    const attempt = async (send: () => Promise<void>, what: string, advice: string, lists: UnsavedLists) => {
      try {
        await send()
      } catch (error) {
        const reason = apiErrorTextOr(error, '')
        notice = `智能体已创建，但${what}未保存${reason ? `：${reason}` : `，${advice}`}`
        unsaved = { ...unsaved, ...lists }
      }
    }
    if (commands.some(isCompleteCommand))
      await attempt(() => saveCommands(agentId, commands), '指令', '请到编辑页重新添加', {
        unsavedCommands: { list: commands.filter(isBegunCommand), isWhole: true },
      })
    if (displayRules.some(({ findRegex }) => findRegex.trim() !== ''))
      await attempt(() => saveDisplayRules(agentId, displayRules), '正则规则', '请到编辑页重试', {
        unsavedRules: { list: displayRules, isWhole: true },
      })
    if (notice) await leaveWork(keptEditOf(agentId), JSON.stringify(unsaved))
    return notice
  }

  return {
    form,
    state: state as Watchable<CreationState>,
    restored,
    /** When the form is filled. */
    ready,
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
        const notice = agentId ? await saveRest(agentId) : undefined
        saved = takeSnapshot()
        kept.forget()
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

    /** Answers whether the draft is safe now. */
    async saveDraft(): Promise<boolean> {
      if (state.get().savingDraft) return false
      if (form.picture.state.get().uploading) {
        showToast(UPLOADING)
        return false
      }
      state.patch({ savingDraft: true })
      restored.close()
      try {
        const sent = takeSnapshot()
        const sentDraft = readSavable()
        const draft = read()
        const write = () => draftToJson(draft, draftId)
        draftId ??= await makeDraft.settle(JSON.stringify(write()))
        const body = write()
        const saving = makeDraft.run(JSON.stringify(body), (id) => saveDraft(body, id))
        kept.update()
        draftId = await saving
        saved = sent
        savedDraft = sentDraft
        kept.update()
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

export type AgentCreation = ReturnType<typeof createAgentCreation>
