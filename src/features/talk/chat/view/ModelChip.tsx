import { useHolder } from '@/core/holders'
import { haptic } from '@/platform/phone'
import { aiPricing } from '@/shared/pricing'
import { Icon } from '@/ui/Icon'
import { chatModels, chatModelsStatus, selectedModelId } from '../chatModels'
import { longMemory, longReply, replyEnergyCost, thinkingEnabled, tokenBilled } from '../replyOptions'
import styles from './ModelChip.module.css'
import { openModelChoiceSheet } from './ModelChoiceSheet'

/** Shows the selected model and the price of a reply. */
export function ModelChip({ agentId }: { agentId: string }) {
  const selected = useHolder(selectedModelId)
  const model = useHolder(chatModels).find(({ id }) => id === selected)
  const isKnown = useHolder(chatModelsStatus) === 'success'
  const hasLongMemory = useHolder(longMemory.of(agentId)).enabled
  // render again if something changes that the price depends on
  useHolder(tokenBilled.of(agentId))
  useHolder(thinkingEnabled.of(selected))
  useHolder(longReply)
  useHolder(aiPricing)
  // The models are loaded after the messages, so reserve the space. Otherwise the messages would move.
  if (!model) return isKnown ? null : <div className={styles.room} />
  const open = () => {
    haptic('selection')
    void openModelChoiceSheet(hasLongMemory)
  }
  return (
    <button
      type="button"
      className={styles.chip}
      data-testid="model-chip"
      aria-label={`聊天模型：${model.name}`}
      onClick={open}
    >
      <Icon name="auto_awesome" size={13} />
      <span className={styles.name}>{model.name}</span>
      {model.serviceStatus === 'BUSY' && <span className={styles.busy}>拥堵</span>}
      <i className={styles.line} />
      <span className={styles.cost}>
        <Icon name="bolt" size={12} />
        {replyEnergyCost(agentId) ?? '按量'}
      </span>
      <Icon name="expand_more" size={15} color="var(--text-secondary)" />
    </button>
  )
}
