import { ActionButton } from '@/ui/buttons'
import { Icon, type IconName } from '@/ui/Icon'
import styles from './askInGame.module.css'
import { showGameSheet } from './GameSheet'

interface GameQuestion {
  readonly accent: string
  readonly icon?: IconName
  readonly title: string
  readonly text: string
  readonly cancelLabel?: string
  readonly confirmLabel: string
  /** The user gives something up by confirming. */
  readonly isDangerous?: boolean
  /** how dark the page below gets, 0 to 1 */
  readonly barrier?: number
}

/**
 * Asks before an action that costs something or ends a game. Only returns true if the user taps the confirming button.
 */
export async function askInGame(question: GameQuestion): Promise<boolean> {
  const { accent, icon, title, text, cancelLabel = '再想想', confirmLabel, isDangerous, barrier = 0.62 } = question
  const answer = await showGameSheet<boolean>(
    ({ close }) => (
      <div className={styles.body}>
        {icon && <Icon name={icon} size={30} className={styles.icon} />}
        <h2>{title}</h2>
        <p>{text}</p>
        <div className={styles.buttons} data-dangerous={isDangerous ? '' : undefined}>
          <ActionButton label={cancelLabel} onTap={() => close(false)}>
            {cancelLabel}
          </ActionButton>
          <ActionButton label={confirmLabel} testId="game-confirm" onTap={() => close(true)}>
            {confirmLabel}
          </ActionButton>
        </div>
      </div>
    ),
    { accent, barrier, careful: true },
  )
  return answer === true
}
