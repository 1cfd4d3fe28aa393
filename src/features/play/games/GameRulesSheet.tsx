/*
 * Shows the rules of one game in a tall sheet: its goal, the numbered steps and the notes.
 * `showGameRules` looks the texts up by the game's kind and passes them to the view, together with
 * the sheet's own `close`, so the view holds no state and needs no loading.
 */
import { IconButton } from '@/ui/buttons'
import { Icon } from '@/ui/Icon'
import styles from './GameRulesSheet.module.css'
import { showGameSheet } from './GameSheet'
import { GAME_RULES, type GameKind, type GameRules } from './gameRules'

function GameRulesSheet({ rules, onClose }: { rules: GameRules; onClose: () => void }) {
  // The texts in `steps` and `notes` are also used as React keys, so no text may occur twice
  // within the same list.
  const { name, subtitle, icon, goal, steps, notes } = rules
  return (
    <>
      <header className={styles.header} data-sheet-handle>
        <span className={styles.emblem}>
          <Icon name={icon} size={22} />
        </span>
        <div className={styles.names}>
          <h2>{name} · 玩法规则</h2>
          <p>{subtitle}</p>
        </div>
        <IconButton icon="close" label="关闭" size={22} onTap={onClose} />
      </header>
      <div className={styles.body}>
        <p className={styles.goal}>
          <Icon name="emoji_events" size={20} />
          {goal}
        </p>
        <h3>怎么玩</h3>
        <ol className={styles.steps}>
          {steps.map((step) => (
            <li key={step}>{step}</li>
          ))}
        </ol>
        <h3>需要留意</h3>
        <ul className={styles.notes}>
          {notes.map((note) => (
            <li key={note}>{note}</li>
          ))}
        </ul>
        <p className={styles.closing}>能量消耗、免费次数及限额以开始或使用功能前的实时提示为准。</p>
      </div>
    </>
  )
}

export async function showGameRules(kind: GameKind): Promise<void> {
  const rules = GAME_RULES[kind]
  // The sheet takes its accent from the same rules as its texts. It yields no result, so callers
  // can only wait for its end.
  await showGameSheet(({ close }) => <GameRulesSheet rules={rules} onClose={close} />, {
    accent: rules.accent,
    heightShare: 0.88,
    isTall: true,
    testId: 'game-rules',
  })
}
