import { ApiException } from '@/core/api'
import { stateHolder } from '@/core/holders'
import { session } from '@/core/session'
import { haptic } from '@/platform/phone'
import { showInAppBanner, showSnack } from '@/ui/feedback'
import { fetchAiList } from './api'
import type { LoadStatus } from './chatState'
import { type ChatModel, chooseModel, parseChatModelList } from './records/model'

/** The models that can answer now, and the user's choice among them: the same in every chat. */
export const chatModels = stateHolder<readonly ChatModel[]>([])
export const chatModelsStatus = stateHolder<LoadStatus>('loading')
export const selectedModelId = stateHolder('')

export const findSelectedModel = (): ChatModel | undefined =>
  chatModels.get().find(({ id }) => id === selectedModelId.get())

let newest = 0

/** Never fails. A list that is known stays in use while a new one loads, and when none comes. */
export async function refreshChatModels(): Promise<void> {
  const mine = ++newest
  if (chatModels.get().length === 0) chatModelsStatus.set('loading')
  try {
    const models = parseChatModelList(await fetchAiList())
    if (mine !== newest) return
    chatModels.set(models)
    chatModelsStatus.set('success')
    selectedModelId.set((selected) => chooseModel(models, selected))
  } catch (error) {
    if (mine !== newest) return
    chatModelsStatus.set('error')
    console.debug('刷新普通聊天模型状态失败:', error)
  }
}

/** The user taps a model; one that isn't open to this user stays unchosen. Answers whether it is chosen now. */
export function pickModel(model: ChatModel): boolean {
  if (!model.hasAccess) {
    haptic('heavy')
    showSnack('这是专属模型，你还没有使用权限', { seconds: 2 })
    return false
  }
  haptic('selection')
  selectedModelId.set(model.id)
  return true
}

export function showModelUnavailableNotice(error: unknown) {
  const message = error instanceof ApiException ? error.message : ''
  showInAppBanner({
    title: '本次回复未生成',
    message: message.trim() ? message : '当前模型暂不可用，请稍后重试或选择其他模型',
    icon: 'error_outline',
  })
  void refreshChatModels()
}

export function showNoModelNotice() {
  showInAppBanner({ title: '暂无可用模型', message: '当前所有聊天模型均未启用，请稍后重试', icon: 'error_outline' })
  void refreshChatModels()
}

/** Another user may have access to other models. */
session.onUserChange(() => {
  newest++
  for (const holder of [chatModels, chatModelsStatus, selectedModelId]) holder.reset()
})
