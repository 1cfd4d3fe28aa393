import type { StoryGameState } from '@/shared/stories'
import type { StorySave } from '../records/storySave'
import type { StoryState } from '../records/storyState'
import { isBusy, isGameSave, type StoryControls } from './playStore'

function chapterLabel({ chapterTotal = 0, chapterNumber = 1, chapter }: StoryState): string {
  if (chapterTotal < 1) return chapter
  return `第 ${chapterNumber}/${chapterTotal} 章${chapter ? ` · ${chapter}` : ''}`
}

/** For example "第 3/10 天". The shown round never exceeds the limit. */
function gameProgress({ round, maxRounds, roundUnit, unlimitedRounds, finaleDue, ended }: StoryGameState): string {
  if (ended) return `共 ${round} ${roundUnit}`
  const limit = unlimitedRounds ? '' : `/${maxRounds}`
  if (finaleDue) return `第 ${round}${limit} ${roundUnit} · 该结算了`
  const next = unlimitedRounds ? round + 1 : Math.min(Math.max(round + 1, 1), maxRounds)
  return `第 ${next}${limit} ${roundUnit}`
}

/** The progress of a save in one line. */
export function progressLabel(save: StorySave, progress: StoryState): string {
  const parts = [
    isGameSave(save) && progress.game && gameProgress(progress.game),
    save.cardType === 'GROUP' && '多人卡',
    chapterLabel(progress),
    progress.sceneName,
  ]
  return parts.filter(Boolean).join(' · ') || '序章'
}

export function workingText({ save, sending }: Pick<StoryControls, 'save' | 'sending'>): string {
  if (!sending) return '剧情正在更新，请稍等…'
  if (isGameSave(save)) return '正在推演这一回合…'
  return save?.cardType === 'GROUP' ? '大家正在回复…' : '正在编排并生成下一幕…'
}

export function inputHint(state: StoryControls): string {
  const { openingPlaying, save, targetResponderId } = state
  if (openingPlaying) return '开场正在展开，点一下画面可以跳过'
  if (isBusy(state)) return workingText(state)
  const target = save?.characters.find(({ agentId }) => agentId === targetResponderId)
  if (target) return `对 ${target.name} 说点什么，或描写你的动作（用括号）`
  return isGameSave(save) ? '选一个选项，或者写下你要做的事' : '说点什么，或在括号里写你的动作'
}
