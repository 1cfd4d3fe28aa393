/*
 * Small controls without state that the play view places around the input: a chip for an action, a
 * bar for a failed turn and a bar for selected lines. They take their data and callbacks as props
 * and decide only how these look, so whoever renders them must hold the state and change it.
 */
import { IconButton, TextButton } from '@/ui/buttons'
import { Icon, type IconName } from '@/ui/Icon'
import type { FailedStoryTurn } from '../playStore'
import styles from './controls.module.css'

interface ComposerActionChipProps {
  icon: IconName
  label: string
  /** Undefined if the action isn't possible at the moment. */
  onTap?: () => void
  highlighted?: boolean
  /**
   * Its presence alone adds the second button and marks the chip as flexible.
   */
  onClear?: () => void
  testId?: string
}

/** A button above the input, for example for another kind of turn. */
export const ComposerActionChip = (props: ComposerActionChipProps) => {
  const { icon, label, onTap, highlighted, onClear, testId } = props
  // A button can't contain another button, so the action and the clear cross are siblings inside a
  // span. The cross keeps working while the action is disabled, because it doesn't depend on
  // onTap.
  return (
    <span
      className={styles.chip}
      data-highlighted={highlighted ? '' : undefined}
      data-flexible={onClear ? '' : undefined}
    >
      <button type="button" disabled={!onTap} onClick={() => onTap?.()} data-testid={testId}>
        <Icon name={icon} size={15} />
        <span>{label}</span>
      </button>
      {onClear && (
        <button type="button" aria-label="不再点名" className={styles.clear} onClick={onClear}>
          <Icon name="close" size={14} />
        </button>
      )}
    </span>
  )
}

interface FailedTurnBarProps {
  turn: FailedStoryTurn
  onRetry: () => void
  onGiveUp: () => void
}

/**
 * The alert role lets screen readers announce the failure when the bar appears.
 */
export const FailedTurnBar = ({ turn, onRetry, onGiveUp }: FailedTurnBarProps) => (
  <section className={styles.failed} role="alert" data-testid="story-failed-turn">
    <Icon name="error_outline" size={20} />
    <p>{turn.errorText}</p>
    <TextButton label="重试" color="var(--error)" onTap={onRetry} testId="story-retry-turn" />
    <IconButton icon="close" label="不重试了" size={18} onTap={onGiveUp} testId="story-dismiss-turn" />
  </section>
)

interface MultiSelectBarProps {
  /**
   * Only displayed; the bar doesn't check it against a selection.
   */
  count: number
  onShare: () => void
  onCancel: () => void
}

export const MultiSelectBar = ({ count, onShare, onCancel }: MultiSelectBarProps) => (
  <section className={styles.choosing}>
    <IconButton icon="close" label="取消多选" size={20} onTap={onCancel} />
    <p>已选择 {count} 条，点消息继续勾选</p>
    <button type="button" className={styles.share} onClick={onShare} data-testid="story-share-selected">
      <Icon name="share" size={16} />
      分享到评论区
    </button>
  </section>
)
