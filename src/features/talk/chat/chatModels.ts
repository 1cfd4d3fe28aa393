import { ApiException } from '@/core/api'
import { stateHolder } from '@/core/holders'
import { session } from '@/core/session'
import { keyOfUser } from '@/core/userPrefs'
import { haptic } from '@/platform/phone'
import { tabMemory } from '@/platform/tabMemory'
import { type ChatModel, chatModels, chatModelsStatus, chooseModel, loadChatModels } from '@/shared/models'
import { showInAppBanner, showSnack } from '@/ui/feedback'

export { chatModels, chatModelsStatus }

/** The model that the user has chosen for all chats. It survives a reload, or a more expensive one would answer. */
export const selectedModelId = stateHolder('')

/** Each user has their own, so that the next one of this device doesn't pay for a more expensive model. */
const keyOfModel = async () => keyOfUser(await session.readUserId(), 'chat_model')

export const findSelectedModel = (): ChatModel | undefined =>
  chatModels.get().find(({ id }) => id === selectedModelId.get())

/** Never rejects. If the selected model can no longer be used, selects another one. */
export async function refreshChatModels(): Promise<void> {
  const [key] = await Promise.all([keyOfModel(), loadChatModels()])
  selectedModelId.set((selected) => chooseModel(chatModels.get(), selected || (tabMemory.read(key) ?? '')))
}

/** Selects a model, unless the user has no access to it. Returns whether it is selected now. */
export function pickModel(model: ChatModel): boolean {
  if (!model.hasAccess) {
    haptic('heavy')
    showSnack('这是专属模型，你还没有使用权限', { seconds: 2 })
    return false
  }
  haptic('selection')
  selectedModelId.set(model.id)
  void keyOfModel().then((key) => tabMemory.write(key, model.id))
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

session.onUserChange(selectedModelId.reset)
