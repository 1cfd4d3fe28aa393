import { apiErrorTextOr, isFailureTold } from '@/core/api'
import { stateHolder, type Watchable } from '@/core/holders'
import { type Page, router } from '@/core/router'
import { announceSavedAgent } from '@/shared/agents'
import { joinChanges, joinKept, replacesNews, undoChanges, writeChanges } from '@/shared/formChanges'
import { keepWork } from '@/shared/keptWork'
import { mayReplaceTexts } from '@/shared/mayReplaceTexts'
import { tellUnheardRefusal } from '@/shared/outbox'
import type { PictureFieldOptions } from '@/shared/pictureField'
import { normalizeCardType } from '@/shared/records/kinds'
import { createRestoredWork } from '@/shared/restoredWork'
import { showToast } from '@/ui/feedback'
import { type AgentDraft, EMPTY_DRAFT, keptEditOf } from '../agentDraft'
import { createAgentForm } from '../agentForm'
import { editAgent, fetchEditedAgent } from '../api'
import { checkDialogueExamples, checkWorldBook, UPLOADING } from '../formChecks'
import { readEditedAgent } from '../readAgentDraft'
import { createSavedCommands } from './savedCommands'
import { createSavedRules } from './savedRules'
import type { UnsavedLists } from './unsavedList'

export interface EditState {
  readonly phase: 'loading' | 'ready' | 'failed'
  /** Stays true after the agent was saved, until the page is closed. */
  readonly saving: boolean
  /** Why the agent could not be loaded or saved. */
  readonly errorText: string | undefined
}

/** The unsaved changes of an existing agent, as they are stored on the device. */
interface KeptEdit extends Omit<AgentDraft, 'commands' | 'displayRules'>, UnsavedLists {}

/**
 * Cards have their own editors. If the agent is a card, that editor replaces this page, and returns its result to the
 * same caller.
 */
function openCardEditor(agentId: string, cardType: unknown): boolean {
  const kind = normalizeCardType(cardType)
  if (!kind) return false
  if (kind === 'LIVE') router.replace('/createLiveCard', { model_id: agentId })
  else router.replace('/createCard', { card_type: kind, model_id: agentId })
  return true
}

/** The form for an existing agent. */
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
  /** The draft without commands and rules, which are loaded and saved separately. */
  const readMain = () => {
    const { commands: _commands, displayRules: _rules, ...main } = read()
    return main
  }
  let savedMain: ReturnType<typeof readMain> | undefined
  /** The draft as it was sent, until the service has answered. */
  let unheard: typeof savedMain

  const restored = createRestoredWork()
  /** The stored changes, until all of them have been restored. If the user leaves before that, they stay stored. */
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

  /**
   * Restores unsaved changes. The lists that are saved separately are loaded first: otherwise their entries would be
   * doubled.
   */
  async function restore() {
    returning = await kept.start().catch(() => undefined)
    const found = joinKept<KeptEdit>(returning, read())
    const isOutdated = replacesNews(returning, read())
    // the form also works without the commands; if they can't be loaded, the user is told when saving them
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
    }, isOutdated)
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

  /**
   * Takes over what another device has saved meanwhile. Otherwise it would be overwritten, because all fields are sent.
   * Returns false if the user doesn't want to save.
   */
  async function takeNews(): Promise<boolean> {
    const latest = readEditedAgent(await fetchEditedAgent(agentId))
    const ours = readMain()
    if (!(await mayReplaceTexts(savedMain ?? latest, ours, latest, unheard))) return false
    const joined = joinChanges(savedMain ?? latest, ours, latest, unheard)
    // a video and its cover belong together
    const isOurs = joined.pictureUrl !== latest.pictureUrl || joined.videoUrl !== latest.videoUrl
    const { pictureUrl, videoUrl } = isOurs ? ours : latest
    form.patch({ ...joined, pictureUrl, videoUrl })
    savedMain = latest
    return true
  }

  const findFault = (): string | undefined => {
    const { name, pictureUrl, dialogueExamples, worldBook } = read()
    if (!name.trim()) return '请填写智能体姓名'
    // an agent that never had a picture can be saved without one
    if (!pictureUrl && savedMain?.pictureUrl) return '请上传背景图片：它也是智能体的头像'
    return checkDialogueExamples(dialogueExamples) ?? checkWorldBook(worldBook)
  }

  /** Returns what went wrong, with a message for the user. */
  async function saveAll(): Promise<{ text: string; error?: unknown } | undefined> {
    try {
      if (!(await takeNews())) return { text: '还没有保存' }
      // together, the texts of two devices may be too long
      const text = findFault()
      if (text) return { text }
      await rules.save()
      unheard = readMain()
      await editAgent(read(), agentId)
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
    /** Call this when the user leaves. Without a clear answer to the last save, the changes may be saved. */
    tellUnsaved(words?: string) {
      if (!unheard) void kept.tellUnsaved(words)
    },
    /** Discards unsaved commands. Other unsaved changes stay stored. */
    discardCommands() {
      commands.drop()
      kept.update()
    },
    /**
     * Only saves the commands, which needs no new review of the agent. Returns an error message for the user, or
     * undefined.
     */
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
    /** Returns whether the agent was saved. */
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
        if (isFailureTold(failure.error)) return false
        if (page.alive) showToast(failure.text)
        else tellUnheardRefusal({ text: read().name, reason: failure.text }, `「${read().name}」的修改没有全部保存`)
        return false
      }
      announceSavedAgent(agentId)
      // at the bottom, it would cover the sheet of the review
      showToast(read().isPrivate ? '保存成功，当前仅自己可见' : '保存成功，已重新提交审核', {
        place: 'centre',
      })
      return true
    },
  }
}
