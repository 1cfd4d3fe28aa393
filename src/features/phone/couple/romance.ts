/*
 * Builds the state and actions behind a page about the user's romance with one agent. The
 * relationship is loaded first, and the question only once the relationship has turned out to be
 * active. Actions run through the agent's shared talk, which outlives the page, so the page may be
 * gone when one ends. A success then loads the chat again or, on an open page, the relationship;
 * after a failure the relationship is checked quietly.
 */
import { chinaDay } from '@/core/chinaTime'
import { asyncHolder } from '@/core/holders'
import type { Page } from '@/core/router'
import { serviceTime } from '@/core/signing'
import { fetchRomanceRelation } from '@/shared/microChat/api'
import { createHeader } from '@/shared/microChat/header/headers'
import { announceLateChange } from '@/shared/microChat/lateChanges'
import { isRomanceActive } from '@/shared/microChat/records/romance'
import { showSnack, tellFailure } from '@/ui/feedback'
import { confirmInDialog } from '@/ui/sheets'
import { fetchCoupleQuestion } from './api'
import { askForAnswer } from './askForAnswer'
import { coupleTalks } from './coupleTalk'

export function createRomance(page: Page, agentId: string) {
  /** The page only gets the agent's id, so this loads the names and avatars. */
  const header = createHeader(page, agentId)
  const relation = asyncHolder(async () => {
    const [found] = await Promise.all([fetchRomanceRelation(agentId), header.refresh()])
    return found
  })
  // Zero until the first load, so it matches no real day. The day is noted before the request, so
  // a question whose answer arrives after midnight counts as yesterday's and is loaded again.
  let questionDay = 0
  const question = asyncHolder(() => {
    questionDay = chinaDay(serviceTime())
    return fetchCoupleQuestion(agentId)
  })
  const talk = coupleTalks.of(agentId)
  void talk.answers.open(page)
  page.onClose(talk.leave)

  async function refresh(): Promise<void> {
    await relation.refresh()
    const { value, error } = relation.state.get()
    // Only a failed reload that still has an earlier relationship to show is told here, and only
    // while the page is open.
    if (error && value && page.alive) tellFailure(error, '情侣关系加载失败')
    if (value && isRomanceActive(value)) void question.refresh()
  }
  void refresh()

  /** If the user has left the page, the chat is loaded again instead. */
  const finish = () => (page.alive ? refresh() : announceLateChange(agentId))
  /** After a failure the relationship may have ended anyway, here or on another device. */
  const checkRelation = () => relation.renewQuietly()

  return {
    header: header.state,
    relation,
    question,
    talk: talk.state,
    refresh,
    async act(code: string, label: string): Promise<void> {
      const isDone = await talk.act(code, label)
      await (isDone ? finish() : checkRelation())
    },
    async answer(): Promise<void> {
      // the page has stayed open over midnight, and the service only takes answers to the new question
      if (questionDay !== chinaDay(serviceTime())) await question.refresh()
      const today = question.state.get().value
      if (!today?.text || talk.state.get().busy) return
      if (!(await askForAnswer(talk.answers, today.text))) return
      if (!(await talk.answer(today))) return checkRelation()
      // Marks the question as answered at once, without waiting for the reload.
      question.set({ ...today, isAnswered: true })
      void finish()
    },
    async part(): Promise<void> {
      const known = relation.state.get().value
      if (!known || !isRomanceActive(known) || talk.state.get().isParting) return
      const isSure = await confirmInDialog({
        icon: 'heart_broken',
        iconColor: 'var(--error)',
        title: '申请解除关系',
        message: `解除恋爱关系需要${header.state.get().agentName}同意。如果对方不同意，当前关系会继续保留；删除好友则会直接解除关系。`,
        no: '暂不申请',
        yes: '发送申请',
        destructive: true,
        filled: true,
        yesTestId: 'romance-part-confirm',
      })
      if (!isSure) return
      const decided = await talk.part()
      if (decided === false) return checkRelation()
      // False was a failed request. Undefined is an answer without the relationship: the known
      // one, active as checked above, then stands, so it counts as kept.
      const isKept = isRomanceActive(decided ?? known)
      showSnack(isKept ? '对方没有同意，恋爱关系保持不变' : '恋爱关系已经解除')
      // The page closes after either decision, kept or ended.
      if (page.alive) page.close(true)
      else announceLateChange(agentId)
    },
  }
}

export type Romance = ReturnType<typeof createRomance>
