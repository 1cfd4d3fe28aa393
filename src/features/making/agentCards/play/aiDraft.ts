import { hasCode } from '@/core/api'
import { stateHolder, type Watchable } from '@/core/holders'
import { asJsonObject, isAbsent, readInt } from '@/core/json'
import type { Page } from '@/core/router'
import { userPrefs } from '@/core/userPrefs'
import { energyOverview } from '@/shared/energy'
import { showEnergyShortageDialog } from '@/shared/energyShortage'
import { undoChanges } from '@/shared/formChanges'
import { isRefusal, outboxFor, UnclearAnswerError } from '@/shared/outbox'
import { unsavedTexts } from '@/shared/unsavedTexts'
import { showSnack, tellFailure } from '@/ui/feedback'
import { confirmInDialog } from '@/ui/sheets'
import { draftPlayCard } from '../api'
import type { CardEditor } from '../editor/cardEditor'
import { applyCardContent, type PlayCard } from './playCard'

const COST = 2
const NOTICE_SEEN = 'agent_card_ai_draft_cost_notice_v1'

const UNSEEN = '卡片草稿写好了。回到编辑页，用同一句话再点一次「生成」就能取到，不会重复扣能量'

const drafts = outboxFor('card-draft', { endsWithRefusal: true, isMeantOnce: true })

export interface AiDraftState {
  readonly theme: string
  readonly drafting: boolean
  /** From the service's last answer. */
  readonly remainingEnergy: number | undefined
}

/** Whether the card has content that a draft would replace. */
const hasDraftableContent = ({ scene, cast, openings }: PlayCard): boolean =>
  scene.trim() !== '' || cast.length > 0 || openings.some(({ text }) => text.trim() !== '')

/** Undoes a draft: restores what it has replaced, and keeps everything that the user has changed since. */
function takeDraftBack(card: PlayCard, before: PlayCard, after: PlayCard): PlayCard {
  const { name, introduction, ...replaced } = before
  const keys = (Object.keys(replaced) as (keyof typeof replaced)[]).filter((key) => before[key] !== after[key])
  return {
    ...card,
    ...Object.fromEntries(keys.map((key) => [key, before[key]])),
    ...undoChanges<Pick<PlayCard, 'name' | 'introduction'>>(
      { name: after.name, introduction: after.introduction },
      { name, introduction },
      card,
    ),
  }
}

const confirmDraft = (message: string) =>
  confirmInDialog({
    title: 'AI 帮我写',
    message,
    yes: '确定',
    yesTestId: 'card-ai-confirm',
    careful: true,
  })

/** The AI writes a first version of a card from one sentence. */
export function createAiDraft(page: Pick<Page, 'alive'>, editor: CardEditor<PlayCard>, confirm = confirmDraft) {
  const { kind } = editor.card.get()
  const isGame = kind === 'GAME'
  const place = `card theme ${kind}`
  const state = stateHolder<AiDraftState>({
    theme: unsavedTexts.read(place) ?? '',
    drafting: false,
    remainingEnergy: undefined,
  })
  // if the app starts with this page, the stored sentence is only available a moment later
  void unsavedTexts.ready().then(() => {
    const theme = unsavedTexts.read(place)
    if (theme && !state.get().theme) state.patch({ theme })
  })
  let isAsking = false

  /** Asks for confirmation if this is the first draft, because it costs energy, or if it would replace something. */
  async function mayStart(): Promise<boolean> {
    const isFirst = !(await userPrefs()
      .readBool(NOTICE_SEEN)
      .catch(() => false))
    const hasContent = hasDraftableContent(editor.card.get())
    if (!page.alive) return false
    if (!isFirst && !hasContent) return true
    const replaced = `AI 帮写会替换现在的场景、角色、开场${isGame ? '和玩法' : ''}，名字和简介没填的才会填上。`
    const question = [
      isFirst && 'AI 帮写每次消耗 2 能量，写好了才扣，没写成不扣。',
      hasContent && `${replaced}${isFirst ? '' : '这次会消耗 2 能量。'}`,
      '确定吗？',
    ]
    if ((await confirm(question.filter(Boolean).join('\n\n'))) !== true) return false
    if (isFirst)
      await userPrefs()
        .write(NOTICE_SEEN, true)
        .catch(() => {})
    return page.alive
  }

  function fail(error: unknown) {
    if (hasCode(error, 40201)) {
      const available = asJsonObject((error as { data?: unknown }).data)?.availableEnergy
      if (!isAbsent(available)) state.patch({ remainingEnergy: readInt(available) })
      const rest = isAbsent(available) ? '，获取能量后再来。' : `，你现在有 ${readInt(available)} 能量。`
      return void showEnergyShortageDialog(`AI 帮写每次需要 ${COST} 能量${rest}`)
    }
    // if the draft was written after all, the next attempt with the same sentence gets it without paying again
    if (!isRefusal(error)) return showSnack('还不知道有没有写好。再点一次「生成」会接着取，不会重复扣能量')
    tellFailure(error, 'AI 帮写失败，请稍后再试（没有扣能量）')
  }

  function take(answer: Record<string, unknown>) {
    const before = editor.card.get()
    const after = applyCardContent(before, answer)
    editor.change(() => after)
    if (!isAbsent(answer.remaining_energy)) state.patch({ remainingEnergy: readInt(answer.remaining_energy) })
    const { remainingEnergy } = state.get()
    const cost = `消耗 ${readInt(answer.energy_cost, COST)} 能量`
    const rest = remainingEnergy === undefined ? '' : `，剩余 ${remainingEnergy}`
    const undo = { label: '恢复原来的', onTap: () => editor.change((card) => takeDraftBack(card, before, after)) }
    showSnack(`草稿写好了（${cost}${rest}），记得给卡片和角色传头像，再改改细节`, {
      action: hasDraftableContent(before) ? undo : undefined,
      seconds: hasDraftableContent(before) ? 10 : 4,
    })
  }

  return {
    state: state as Watchable<AiDraftState>,
    setTheme(theme: string) {
      state.patch({ theme })
      unsavedTexts.keep(place, theme)
    },
    async run() {
      if (isAsking || state.get().drafting || editor.state.get().saving) return
      const theme = state.get().theme.trim()
      if (!theme) return showSnack(isGame ? '先写一句你想要的玩法' : '先写一句你想要的场景')
      isAsking = true
      const mayGoOn = await mayStart().finally(() => {
        isAsking = false
      })
      if (!mayGoOn) return
      state.patch({ drafting: true })
      try {
        const answer = await drafts.send({ place: kind, key: theme }, async ({ id }) => {
          const written = await draftPlayCard(kind, theme, id)
          void energyOverview.refresh()
          // the draft is already paid, and the next editor gets it with the same sentence
          if (!page.alive) throw new UnclearAnswerError(UNSEEN)
          return written
        })
        take(answer)
        // the sentence isn't needed for the next card
        unsavedTexts.drop(place)
      } catch (error) {
        if (page.alive) fail(error)
        else if (error instanceof UnclearAnswerError) showSnack(UNSEEN)
      } finally {
        state.patch({ drafting: false })
      }
    },
  }
}

export type AiDraft = ReturnType<typeof createAiDraft>
