import { apiErrorTextOr, isFailureTold } from '@/core/api'
import { stateHolder, type Watchable } from '@/core/holders'
import { type Page, router } from '@/core/router'
import { announceSavedAgent } from '@/shared/agents'
import { joinChanges, joinKept, undoChanges, writeChanges } from '@/shared/formChanges'
import { keepWork } from '@/shared/keptWork'
import type { PictureFieldOptions } from '@/shared/pictureField'
import { normalizeCardType } from '@/shared/records/kinds'
import { createRestoredWork } from '@/shared/restoredWork'
import { showToast } from '@/ui/feedback'
import { type AgentDraft, EMPTY_DRAFT, keptEditOf } from '../agentDraft'
import { createAgentForm } from '../agentForm'
import { editModel, fetchEditedAgent } from '../api'
import { checkDialogueExamples, checkWorldBook, UPLOADING } from '../formChecks'
import { readEditedAgent } from '../readAgentDraft'
import { createSavedCommands } from './savedCommands'
import { createSavedRules } from './savedRules'
import type { UnsavedLists } from './unsavedList'

export interface EditState {
  readonly phase: 'loading' | 'ready' | 'failed'
  /** Stays on after a success, until the page has closed. */
  readonly saving: boolean
  /** Why the agent could not be loaded or saved. */
  readonly errorText: string | undefined
}

/** What is kept on the device of an agent that is being changed. */
interface KeptEdit extends Omit<AgentDraft, 'commands' | 'displayRules'>, UnsavedLists {}

/** A card has an editor of its own, which answers whoever opened this one. */
function openCardEditor(agentId: string, cardType: unknown): boolean {
  const kind = normalizeCardType(cardType)
  if (!kind) return false
  if (kind === 'LIVE') router.replace('/createLiveCard', { model_id: agentId })
  else router.replace('/createCard', { card_type: kind, model_id: agentId })
  return true
}

/** The form over an agent that exists. */
export function createAgentEdit(
  page: Pick<Page, 'alive' | 'onClose'>,
  agentId: string,
  tools?: PictureFieldOptions['tools'],
) {
  const state = stateHolder<EditState>({ phase: 'loading', saving: false, errorText: undefined })
  const form = createAgentForm(page, EMPTY_DRAFT, {
    pick: { quality: 85, maxWidth: 1080, maxHeight: 1920 },
    failure: '图片上传失败',
    tools,
  })
  const read = () => form.draft.get()
  const rules = createSavedRules(agentId, form)
  const commands = createSavedCommands(agentId, form)
  /** Commands and rules come and are saved apart. */
  const readMain = () => {
    const { commands: _commands, displayRules: _rules, ...main } = read()
    return main
  }
  let savedMain: ReturnType<typeof readMain> | undefined
  /** As it went out, until the service has answered. */
  let unheard: typeof savedMain

  const restored = createRestoredWork()
  /** Until all of it is back in the form. Whoever leaves before that finds it again. */
  let returning: string | undefined

  const kept = keepWork(page, {
    name: () => keptEditOf(agentId),
    state: form.draft,
    write: () =>
      returning ??
      (savedMain &&
        writeChanges<KeptEdit>(savedMain, {
          ...readMain(),
          unsavedCommands: commands.findUnsaved(),
          unsavedRules: rules.findUnsaved(),
        })),
  })

  /** Puts back what was left here unsaved. Lists that the service keeps apart come first, or they would be doubled. */
  async function restore() {
    returning = await kept.start().catch(() => undefined)
    const found = joinKept<KeptEdit>(returning, read())
    // the form works without them, and whoever saves them is told
    void commands.ensure().catch(() => {})
    if (!page.alive) return
    if (!found) {
      returning = undefined
      return
    }
    const { unsavedCommands, unsavedRules, ...changes } = found
    const undoCommands = unsavedCommands && (await commands.restore(unsavedCommands))
    const undoRules = unsavedRules && (await rules.restore(unsavedRules))
    if (!page.alive) return
    const before = read()
    form.patch(changes)
    returning = undefined
    restored.offer(() => {
      form.patch(undoChanges(changes, before, read()))
      undoCommands?.()
      undoRules?.()
    })
  }

  async function load() {
    state.patch({ phase: 'loading', errorText: undefined })
    if (!agentId.trim()) return state.patch({ phase: 'failed', errorText: '缺少 model_id' })
    try {
      const data = await fetchEditedAgent(agentId)
      if (!page.alive || openCardEditor(agentId, data.card_type)) return
      form.patch(readEditedAgent(data))
    } catch {
      return state.patch({ phase: 'failed', errorText: '获取智能体信息失败' })
    }
    savedMain = readMain()
    await restore()
    state.patch({ phase: 'ready' })
  }
  const ready = load()

  /** The request takes all fields at once: those that nobody touched here must be as another device has saved them. */
  async function takeNews() {
    const latest = readEditedAgent(await fetchEditedAgent(agentId))
    const ours = readMain()
    const joined = joinChanges(savedMain ?? latest, ours, latest, unheard)
    // a film stays with its cover
    const isOurs = joined.pictureUrl !== latest.pictureUrl || joined.videoUrl !== latest.videoUrl
    const { pictureUrl, videoUrl } = isOurs ? ours : latest
    form.patch({ ...joined, pictureUrl, videoUrl })
    savedMain = latest
  }

  const findFault = (): string | undefined => {
    const { name, pictureUrl, dialogueExamples, worldBook } = read()
    if (!name.trim()) return '请填写智能体姓名'
    // an agent that never had one can still be changed
    if (!pictureUrl && savedMain?.pictureUrl) return '请上传背景图片：它也是智能体的头像'
    return checkDialogueExamples(dialogueExamples) ?? checkWorldBook(worldBook)
  }

  /** Answers what went wrong, with words for the user. */
  async function saveAll(): Promise<{ text: string; error?: unknown } | undefined> {
    try {
      await takeNews()
      // what two devices have written may be too much together
      const text = findFault()
      if (text) return { text }
      await rules.save()
      unheard = readMain()
      await editModel(read(), agentId)
      savedMain = unheard
      unheard = undefined
    } catch (error) {
      return { text: apiErrorTextOr(error, '保存失败'), error }
    }
    try {
      await commands.save()
      return undefined
    } catch (error) {
      const reason = apiErrorTextOr(error, '')
      return { text: `资料已保存，但指令没保存成功${reason && `：${reason}`}，请再点一次保存`, error }
    }
  }

  return {
    form,
    rules,
    commands,
    state: state as Watchable<EditState>,
    restored,
    ready,
    load,
    /** Whoever doesn't want to save the commands may still want the rest back. */
    discardCommands() {
      commands.drop()
      kept.update()
    },
    /** Only the commands, for which the agent needs no new review. Answers what went wrong, for the user. */
    async saveCommands(): Promise<string | undefined> {
      restored.close()
      if (!commands.isLoaded()) return '原有指令还没加载出来，请退出重进后再试'
      try {
        await commands.save()
        return undefined
      } catch (error) {
        return apiErrorTextOr(error, '网络不太好，请稍后再试')
      } finally {
        kept.update()
      }
    },
    /** Answers whether the agent was saved. */
    async save(): Promise<boolean> {
      if (state.get().phase !== 'ready' || state.get().saving) return false
      const fault = form.picture.state.get().uploading ? UPLOADING : findFault()
      if (fault) {
        showToast(fault)
        return false
      }
      state.patch({ saving: true, errorText: undefined })
      restored.close()
      const failure = await saveAll()
      kept.update()
      if (failure) {
        state.patch({ saving: false, errorText: failure.text })
        if (!isFailureTold(failure.error)) showToast(failure.text)
        return false
      }
      announceSavedAgent(agentId)
      // lower down it would cover the sheet of the review
      showToast(read().isPrivate ? '保存成功，当前仅自己可见' : '保存成功，已重新提交审核', {
        place: 'centre',
      })
      return true
    },
  }
}
