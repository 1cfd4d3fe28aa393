import { apiErrorTextOr, isFailureTold } from '@/core/api'
import { stateHolder, type Watchable } from '@/core/holders'
import { readOptionalText } from '@/core/json'
import type { Page } from '@/core/router'
import { announceSavedAgent } from '@/shared/agents'
import { joinChanges, readChanges, undoChanges, writeChanges } from '@/shared/formChanges'
import { keepWork } from '@/shared/keptWork'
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
  /** Stays on after a success, until the page has closed: a second tap would make a second agent. */
  readonly submitting: boolean
  /** The first field that an attempt to publish found empty. */
  readonly missing?: { readonly part: string }
}

const CROP = { title: '裁剪智能体形象', ratios: [9 / 16], maxWidth: 1080, maxHeight: 1920, quality: 90 } as const

const UNHEARD = '没有收到结果，智能体可能已经创建。请检查网络后再点一次，不会重复创建'

/** Deleted on another device, or an agent was made of it; but words of it are still here. */
const isLeft = async (id: string) =>
  (await findLeftCreations()).some(({ draftId }) => draftId === id) && !(await hasDraft(id))

/** What the service has of a saved draft: neither display rules nor commands that are only begun. */
const partInService = (draft: AgentDraft): AgentDraft => ({
  ...draft,
  displayRules: [],
  commands: draft.commands.filter(isCompleteCommand),
})

const isSameInService = (one: AgentDraft, other: AgentDraft) =>
  JSON.stringify(draftToJson(one)) === JSON.stringify(draftToJson(other))

/**
 * The form for a new agent, from the blank page or a draft to its publishing. What is written stands on the device until
 * the service has it, together with what went out and was never answered; `sending` knows what became of that.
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
  /** As the form was filled or saved the last time. */
  let saved = read()

  const sending = createAgentSender(page, () => kept.update())
  const kept = keepWork(page, {
    // words whose draft is gone stay where the draft box finds them
    name: () => keptNameOf(sending.draftId() ?? givenId),
    state: form.draft,
    write() {
      const commands = read().commands.filter(isBegunCommand)
      return writeChanges<KeptCreation>(partInService(saved), { ...read(), commands, ...sending.findOpen() })
    },
  })
  const restored = createRestoredWork()

  /** As it went out as a draft, until the service has answered. */
  let unheard: AgentDraft | undefined
  /** A draft is saved whole: what nobody touched here must be as another device has saved it. */
  async function takeNews(draftId: string) {
    const latest = await fetchDraft(draftId).then(readAgentDraft, (error) => {
      // it is gone, and a new one takes its place
      if (!isRefusal(error)) throw error
    })
    if (!latest || !page.alive) return
    const { displayRules: _onlyHere, ...ours } = read()
    const joined = joinChanges(partInService(saved), ours, latest, unheard)
    // a film stays with its cover
    const isOurs = joined.pictureUrl !== latest.pictureUrl || joined.videoUrl !== latest.videoUrl
    const { pictureUrl, videoUrl } = isOurs ? ours : latest
    form.patch({ ...joined, pictureUrl, videoUrl })
  }

  /** Answers whether something keeps it from being published. */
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

  /** Puts back what was left here unsaved. Answers whether the form has given way to that for an agent made of it. */
  async function restore(): Promise<boolean> {
    const stored = readChanges<KeptCreation>(await kept.start().catch(() => undefined), read())
    if (!stored) return false
    const { sentAgent, sentDraft, ...changes } = stored
    const isDraftThere = sending.draftId() !== undefined
    const found = givenId && !isDraftThere ? readWhole(stored) : changes
    const before = read()
    // an agent takes its draft along
    const agentId = sentAgent && !isDraftThere ? await findAgent(sentAgent).catch(() => undefined) : undefined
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
      if (await goOnInAgent(agentId, kept.forget, edit).catch(() => false)) return true
    }
    form.patch(found)
    sending.resume({ sentAgent, sentDraft })
    // what a draft doesn't hold belongs to it all the same
    if (isSameInService(saved, read())) saved = { ...saved, displayRules: read().displayRules }
    else
      restored.offer(() => {
        sending.forget()
        form.patch(undoChanges(found, before, read()))
      })
    return false
  }
  const ready = load()

  return {
    form,
    state: state as Watchable<CreationState>,
    restored,
    /** When the form is filled. */
    ready,
    load,
    hasUnsavedChanges: () => saved.displayRules !== read().displayRules || !isSameInService(saved, read()),
    forget: kept.forget,

    /** Answers the new agent's id, empty when the service gave none; nothing when it was not made. */
    async publish(): Promise<string | undefined> {
      if (state.get().submitting || state.get().loadingDraft) return undefined
      if (form.picture.state.get().uploading) return void showToast(UPLOADING)
      state.patch({ submitting: true })
      const draftId = sending.draftId()
      // without a network the agent can't be made either, and that is told
      if (draftId) await takeNews(draftId).catch(console.debug)
      // by now the next user of the phone may be there
      if (!page.alive) return undefined
      const draft = read()
      if (tellFault(draft)) {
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
        const { sentAgent } = sending.findOpen()
        const agentId = sentAgent && draftIn(sentAgent) === sending.draftId() ? await findAgent(sentAgent) : undefined
        const draftId = sending.draftId()
        if (draftId && !agentId) await takeNews(draftId)
        // by now the next user of the phone may be there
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
        // whoever is told that it is safe may close the app at once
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
