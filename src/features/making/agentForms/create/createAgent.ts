import { apiErrorTextOr, isFailureTold } from '@/core/api'
import { stateHolder, type Watchable } from '@/core/holders'
import { readOptionalText } from '@/core/json'
import type { Page } from '@/core/router'
import { announceSavedAgent } from '@/shared/agents'
import { joinChanges, readChanges, replacesNews, undoChanges, writeChanges } from '@/shared/formChanges'
import { keepWork } from '@/shared/keptWork'
import { mayReplaceTexts } from '@/shared/mayReplaceTexts'
import { isRefusal } from '@/shared/outbox'
import type { PictureFieldOptions } from '@/shared/pictureField'
import { createRestoredWork } from '@/shared/restoredWork'
import { showToast } from '@/ui/feedback'
import { type AgentDraft, EMPTY_DRAFT, keptNameOf } from '../agentDraft'
import { createAgentForm } from '../agentForm'
import { draftToJson, isBegunCommand, isCompleteCommand } from '../agentJson'
import { fetchDraft, hasDraft } from '../api'
import { checkDialogueExamples, checkWorldBook, missingRequiredFields, tellMissing, UPLOADING } from '../formChecks'
import { readAgentDraft } from '../readAgentDraft'
import { findLeftCreations, goOnInAgent, type KeptCreation, readWhole, writeEdit } from './leftCreation'
import { saveRest } from './saveRest'
import { createAgentSender, draftIn, findAgent } from './sentCreation'
import { settingTemplate } from './settingTemplate'

export interface CreationState {
  readonly loadingDraft: boolean
  /** Why the draft could not be loaded. */
  readonly loadFailure?: string
  readonly savingDraft: boolean
  /**
   * Stays true after the agent was created, until the page is closed. Otherwise a second tap would create a second
   * agent.
   */
  readonly submitting: boolean
  /** The first empty field that the last attempt to publish has found. */
  readonly missing?: { readonly part: string }
}

const CROP = { title: '裁剪智能体形象', ratios: [9 / 16], maxWidth: 1080, maxHeight: 1920, quality: 90 } as const

const UNHEARD = '没有收到结果，智能体可能已经创建。请检查网络后再点一次，不会重复创建'

/** Whether the service no longer has the draft, but the device still stores text of it. */
const isLeft = async (id: string) =>
  (await findLeftCreations()).some(({ draftId }) => draftId === id) && !(await hasDraft(id))

/** The part of a draft that the service stores: without display rules and incomplete commands. */
const partInService = (draft: AgentDraft): AgentDraft => ({
  ...draft,
  displayRules: [],
  commands: draft.commands.filter(isCompleteCommand),
})

const isSameInService = (one: AgentDraft, other: AgentDraft) =>
  JSON.stringify(draftToJson(one)) === JSON.stringify(draftToJson(other))

/**
 * The form for a new agent, which starts empty or with a draft. Its text is stored on the device until the service has
 * it, together with requests whose answer got lost. `sending` finds out what became of those.
 */
export function createAgentCreation(
  page: Pick<Page, 'alive' | 'onClose'>,
  givenDraftId?: string,
  tools?: PictureFieldOptions['tools'],
) {
  const givenId = givenDraftId?.trim() === 'undefined' ? undefined : readOptionalText(givenDraftId)
  const state = stateHolder<CreationState>({ loadingDraft: true, savingDraft: false, submitting: false })
  const form = createAgentForm(page, givenId ? EMPTY_DRAFT : { ...EMPTY_DRAFT, setting: settingTemplate }, {
    crop: CROP,
    pick: { quality: 95 },
    failure: '智能体形象上传失败，请重试',
    tools,
  })
  const read = () => form.draft.get()
  /** The form's content when it was last loaded or saved. */
  let saved = read()

  const sending = createAgentSender(page, () => kept.update())
  const kept = keepWork(page, {
    // if the draft is gone, the text keeps its name, so that the draft box finds it
    name: () => keptNameOf(sending.draftId() ?? givenId),
    state: form.draft,
    write() {
      const commands = read().commands.filter(isBegunCommand)
      return writeChanges<KeptCreation>(partInService(saved), { ...read(), commands, ...sending.findOpen() })
    },
  })
  const restored = createRestoredWork()

  /** The draft that is being saved, or that was sent without an answer. */
  let unheard: AgentDraft | undefined
  /**
   * Merges what another tab or device has saved in this draft meanwhile, because a draft is always saved as a whole.
   * Returns false if the user doesn't want to save.
   */
  async function takeNews(draftId: string): Promise<boolean> {
    const latest = await fetchDraft(draftId).then(readAgentDraft, (error) => {
      // the draft was deleted; saving creates a new one
      if (!isRefusal(error)) throw error
    })
    if (!latest || !page.alive) return true
    const { displayRules: _onlyHere, ...ours } = read()
    const base = partInService(saved)
    if (!(await mayReplaceTexts(base, ours, latest, unheard))) return false
    const joined = joinChanges(base, ours, latest, unheard)
    // the video and its cover belong together
    const isOurs = joined.pictureUrl !== latest.pictureUrl || joined.videoUrl !== latest.videoUrl
    const { pictureUrl, videoUrl } = isOurs ? ours : latest
    form.patch({ ...joined, pictureUrl, videoUrl })
    saved = { ...latest, displayRules: saved.displayRules }
    return true
  }

  /** Tells the user what is missing or wrong. Returns true if the agent can't be published like this. */
  function tellFault(draft: AgentDraft): boolean {
    const missing = missingRequiredFields(draft)
    if (!draft.categoryId) void form.categories.ensure()
    const [first] = missing
    if (first) {
      state.patch({ missing: { part: first } })
      showToast(tellMissing(missing, draft), { long: true })
      return true
    }
    const fault = checkDialogueExamples(draft.dialogueExamples) ?? checkWorldBook(draft.worldBook)
    if (fault) showToast(fault)
    return fault !== undefined
  }

  async function load() {
    state.patch({ loadingDraft: true, loadFailure: undefined })
    try {
      if (givenId) form.patch(readAgentDraft(await fetchDraft(givenId)))
      sending.goOnWith(givenId)
    } catch (error) {
      if (!givenId || !(await isLeft(givenId).catch(() => false)))
        return state.patch({ loadingDraft: false, loadFailure: apiErrorTextOr(error, '请稍后重试') })
    }
    saved = read()
    if (!(await restore())) state.patch({ loadingDraft: false })
  }

  /**
   * Restores unsaved text. Returns true if the agent has already been created, and the form for existing agents has
   * replaced this one.
   */
  async function restore(): Promise<boolean> {
    const text = await kept.start().catch(() => undefined)
    const stored = readChanges<KeptCreation>(text, read())
    if (!stored) return false
    const { sentAgent, sentDraft, ...changes } = stored
    const isDraftThere = sending.draftId() !== undefined
    const found = givenId && !isDraftThere ? readWhole(stored) : changes
    const before = read()
    // creating an agent deletes its draft, so if that still exists, there is no agent
    const agentId = sentAgent && !isDraftThere ? await findAgent(sentAgent).catch(() => undefined) : undefined
    if (!page.alive) return false
    if (sentAgent && agentId) {
      const edit = writeEdit(sentAgent, { ...before, ...found })
      if (!edit && !givenId) {
        // the form stays empty, so that the next new agent doesn't overwrite this one
        await kept.forget()
        announceSavedAgent(agentId)
        showToast('上次写的智能体已经创建好了')
        return false
      }
      if (await goOnInAgent(agentId, kept.forget, edit).catch(() => false)) return true
    }
    form.patch(found)
    sending.resume({ sentAgent, sentDraft })
    // display rules and incomplete commands aren't part of a saved draft, so they don't count as unsaved
    if (isSameInService(saved, read())) saved = { ...saved, displayRules: read().displayRules }
    else
      restored.offer(
        () => {
          sending.forget()
          form.patch(undoChanges(found, before, read()))
        },
        replacesNews(text, before),
      )
    return false
  }
  const ready = load()

  return {
    form,
    state: state as Watchable<CreationState>,
    restored,
    /** Resolves when the form has been filled. */
    ready,
    load,
    hasUnsavedChanges: () => saved.displayRules !== read().displayRules || !isSameInService(saved, read()),
    forget: kept.forget,

    /**
     * Returns the new agent's id, which is empty if the service sent none. Returns undefined if no agent was created.
     */
    async publish(): Promise<string | undefined> {
      if (state.get().submitting || state.get().loadingDraft) return undefined
      if (form.picture.state.get().uploading) return void showToast(UPLOADING)
      state.patch({ submitting: true })
      const draftId = sending.draftId()
      // if there is no network, publishing fails, too, and reports it
      const mayGoOn = !draftId || (await takeNews(draftId).catch(() => true))
      // another user may have signed in meanwhile
      if (!page.alive) return undefined
      const draft = read()
      if (!mayGoOn || tellFault(draft)) {
        state.patch({ submitting: false })
        return undefined
      }
      restored.close()
      try {
        const agentId = await sending.sendAgent(draft)
        const notice = agentId ? await saveRest(agentId, draft) : undefined
        saved = read()
        await kept.forget()
        announceSavedAgent(agentId)
        if (page.alive) showToast(notice ?? '创建成功！', { long: notice !== undefined, place: 'centre' })
        return agentId
      } catch (error) {
        state.patch({ submitting: false })
        const reason = isRefusal(error) ? `创建失败：${apiErrorTextOr(error, '请稍后重试')}` : UNHEARD
        if (!isFailureTold(error)) showToast(reason, { long: true })
        return undefined
      }
    },

    /**
     * Returns whether the draft was saved. If an agent has already been created from it, opens the form for existing
     * agents instead.
     */
    async saveDraft(): Promise<boolean> {
      if (state.get().savingDraft) return false
      if (form.picture.state.get().uploading) {
        showToast(UPLOADING)
        return false
      }
      state.patch({ savingDraft: true })
      restored.close()
      try {
        const { sentAgent } = sending.findOpen()
        const agentId = sentAgent && draftIn(sentAgent) === sending.draftId() ? await findAgent(sentAgent) : undefined
        const draftId = sending.draftId()
        if (draftId && !agentId && !(await takeNews(draftId))) return false
        // another user may have signed in meanwhile
        if (!page.alive) return false
        if (sentAgent && agentId) {
          await goOnInAgent(agentId, kept.forget, writeEdit(sentAgent, read()))
          return false
        }
        const draft = read()
        unheard = partInService(draft)
        await sending.sendDraft(draft)
        unheard = undefined
        saved = draft
        // the user may close the app as soon as the draft is reported as saved
        await kept.update()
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
