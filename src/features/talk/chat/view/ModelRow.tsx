/*
 * Draws one tappable row for a chat model, with its provider, cost and tags. What it shows is
 * derived from the model and from whether long memory is on, which can affect both the billing and
 * the tags. The row keeps no state, and a tap hands the model back to the parent. Colors reach the
 * stylesheet as custom properties, and the selected and locked states as data attributes.
 */
import { type CSSProperties, memo } from 'react'
import { type ChatModel, formatTokenPrices, isModelAvailable } from '@/shared/models'
import { Icon, type IconName } from '@/ui/Icon'
import { billedByTokens } from '../replyOptions'
import styles from './ModelRow.module.css'
import { ExclusiveBadge, ModelStatusTag, ResponseRateTag } from './modelTags'

export interface ModelRowProps {
  model: ChatModel
  selected: boolean
  /** Long memory is switched on for the conversation. */
  longMemoryOn: boolean
  onTap: (model: ChatModel) => void
}

/**
 * The keys must be lower case, because the provider's label is lowered before the lookup.
 */
const PROVIDERS: Readonly<Record<string, { color: string; icon: IconName }>> = {
  openai: { color: '#10a37f', icon: 'blur_on' },
  anthropic: { color: '#d4a574', icon: 'flare' },
  google: { color: '#4285f4', icon: 'diamond' },
  meta: { color: '#0668e1', icon: 'all_inclusive' },
  mistral: { color: '#ff7000', icon: 'air' },
  deepseek: { color: '#4d6bfe', icon: 'waves' },
}

const OTHER_PROVIDER = { color: 'var(--accent)', icon: 'auto_awesome' } as const

/**
 * Both limits are exclusive: a cost of 3 still gets the middle color and a cost of 1 the mint one,
 * while 3.5 is red.
 */
const tierColor = (cost: number) => (cost > 3 ? '#ff6b6b' : cost > 1 ? '#ffb830' : 'var(--mint)')

export const ModelRow = memo(function ModelRow({ model, selected, longMemoryOn, onTap }: ModelRowProps) {
  const { name, providerLabel, costPerMsg, exclusive, hasAccess, longMemorySupported, chatPassCovered } = model
  const key = providerLabel.toLowerCase()
  // Object.hasOwn keeps inherited names out: a label like "constructor" would otherwise find a
  // function on the prototype instead of a color and an icon. An empty or unlisted label ends at
  // OTHER_PROVIDER.
  const provider = (Object.hasOwn(PROVIDERS, key) && PROVIDERS[key]) || OTHER_PROVIDER
  const isPaidByTokens = billedByTokens(model, longMemoryOn)
  // Being locked only changes the look and adds a tag. Whether the row can be tapped is decided by
  // isModelAvailable alone.
  const isLocked = exclusive && !hasAccess
  return (
    <button
      type="button"
      className={styles.row}
      style={{ '--provider': provider.color, '--tier': tierColor(costPerMsg) } as CSSProperties}
      data-selected={selected ? '' : undefined}
      data-locked={isLocked ? '' : undefined}
      disabled={!isModelAvailable(model)}
      aria-pressed={selected}
      data-testid="model-row"
      onClick={() => onTap(model)}
    >
      <span className={styles.provider}>
        <Icon name={provider.icon} size={19} />
      </span>
      <span className={styles.column}>
        <span className={styles.title}>
          <span className={styles.name}>{name}</span>
          <span className={styles.cost}>
            <Icon name="bolt" size={11} />
            {isPaidByTokens ? '按量' : costPerMsg}
          </span>
          {exclusive && <ExclusiveBadge />}
        </span>
        {isPaidByTokens && <span className={styles.price}>{formatTokenPrices(model)}</span>}
        <span className={styles.tags}>
          {providerLabel && <span>{providerLabel}</span>}
          <ModelStatusTag status={model.serviceStatus} />
          <ResponseRateTag rate={model.responseRate} />
          {longMemoryOn && !longMemorySupported && <span>不支持长记忆</span>}
          {isLocked && (
            <span className={styles.noAccess}>
              <Icon name="lock" size={11} />
              暂无使用权限
            </span>
          )}
          {/* the chat pass is sold for models that are marked as "畅聊卡适用" */}
          {!chatPassCovered ? (
            <span className={styles.notCovered}>畅聊卡不适用</span>
          ) : (
            !longMemoryOn && <span>畅聊卡适用</span>
          )}
        </span>
      </span>
      <span className={styles.mark}>{selected && <Icon name="check" size={15} />}</span>
    </button>
  )
})
