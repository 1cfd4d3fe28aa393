import { useHolder } from '@/core/holders'
import { aiPricing } from '@/shared/pricing'
import { SettingSwitchRow } from '@/ui/SettingRows'
import { chatModels, selectedModelId } from '../../chatModels'
import { billedByTokens, longMemory, thinkingEnabled } from '../../replyOptions'

/** Lets the user switch on thinking, if the selected model supports it. */
export function ThinkingRow({ agentId }: { agentId: string }) {
  const selected = useHolder(selectedModelId)
  const model = useHolder(chatModels).find(({ id }) => id === selected)
  const isOn = useHolder(thinkingEnabled.of(selected))
  const hasLongMemory = useHolder(longMemory.of(agentId)).enabled
  const { thinkingMultiplier } = useHolder(aiPricing)
  if (!model?.thinkingSupported) return null

  const usual = model.costPerMsg
  const thoughtful = usual * thinkingMultiplier
  const describe = () => {
    if (billedByTokens(model, hasLongMemory))
      return isOn
        ? '已开启 · 按 token 计费，思考内容计入输出 token'
        : '默认关闭 · 按 token 计费，开启后思考内容计入输出 token'
    return isOn
      ? `已开启 · ${thoughtful} 能量/条（普通 ${usual}）`
      : `默认关闭，开启后 ${usual} → ${thoughtful} 能量/条`
  }
  return (
    <SettingSwitchRow
      icon="psychology"
      title="深度思考"
      subtitle={describe()}
      value={isOn}
      onChange={thinkingEnabled.of(selected).set}
      testId="chat-thinking"
    />
  )
}
