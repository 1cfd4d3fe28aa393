/*
 * Draws a chip that opens the model's reasoning in a dialog. The chip itself shows none of the
 * text, and the panel trims it only for display.
 */
import { haptic } from '@/platform/phone'
import { Icon } from '@/ui/Icon'
import { showAppDialog } from '@/ui/sheets'
import styles from './ThinkingChip.module.css'

/** Opens a dialog with what the model thought before it answered. */
export const ThinkingChip = ({ reasoning }: { reasoning: string }) => (
  <button
    type="button"
    className={styles.chip}
    aria-label="查看深度思考内容"
    data-testid="thinking-chip"
    onClick={(event) => {
      // Keeps the tap from also reaching click handlers of the elements around the chip.
      event.stopPropagation()
      openThinkingViewer(reasoning)
    }}
  >
    <Icon name="psychology" size={15} />
    <strong>思考过程</strong>
    <i />
    <span>查看</span>
    <Icon name="chevron_right" size={14} />
  </button>
)

function ThinkingContentPanel({ reasoning, onClose }: { reasoning: string; onClose: () => void }) {
  return (
    <section className={styles.panel} data-testid="thinking-panel">
      <header className={styles.head}>
        <span className={styles.tile}>
          <Icon name="psychology" size={19} />
        </span>
        <h2>思考过程</h2>
        <button type="button" className={styles.close} aria-label="关闭" title="关闭" onClick={onClose}>
          <Icon name="close" size={20} />
        </button>
      </header>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: with the keyboard it can only be scrolled when it has the focus */}
      <p className={styles.text} tabIndex={0}>
        {reasoning.trim()}
      </p>
    </section>
  )
}

/**
 * The dialog gets the reasoning as it was at the moment of the tap, so text that arrives later
 * isn't added while it is open. Nothing waits for the dialog to close, so its promise is dropped.
 */
function openThinkingViewer(reasoning: string) {
  haptic('selection')
  void showAppDialog(({ close }) => <ThinkingContentPanel reasoning={reasoning} onClose={() => close()} />, {
    barrier: 0.8,
    width: 520,
  })
}
